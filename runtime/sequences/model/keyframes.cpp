#include "runtime/sequences/model/keyframes.h"

#include <cfloat>

#include "runtime/sequences/properties/classes.h"

namespace skl {

Keyframe::Keyframe() : CSequenceBaseClass(SequenceObjectKind::kKeyframe, kKeyframeClass) {}

void Keyframe::Trace(Tracer& tracer) const {
    for (const auto& [channel, key] : channels) tracer.mark(key);
}

// Of real keys only the curve of the table counts that they follow.
void Keyframe::RefreshStamp() {
    for (const auto& [channel, key] : channels) {
        CSequenceBaseClass* watched = key;
        if (const auto* real = key->As<CRealTrackKey>()) watched = AnimCurve_Get(real->curveIndex);
        if (watched) RaiseStampFrom(*watched);
    }
}

CKeyFrameStore::CKeyFrameStore()
    : CSequenceBaseClass(SequenceObjectKind::kKeyframeStore, kKeyframeStoreClass) {}

bool CKeyFrameStore::AddKeyframe(Keyframe& keyframe) {
    if (std::ranges::count(keyframes, keyframe.frame, &Keyframe::frame) > 0) return false;
    const auto is_later = [&](const Keyframe* other) { return other->frame > keyframe.frame; };
    keyframes.insert(std::ranges::find_if(keyframes, is_later), &keyframe);
    keyframe.MarkChanged();
    MarkChanged();
    return true;
}

float CKeyFrameStore::GetKeyframeEnd(int index, float open_end) const {
    const Keyframe& keyframe = *keyframes[index];
    if (!keyframe.stretch) return keyframe.frame + keyframe.length;
    return index + 1 < GetKeyframeCount() ? keyframes[index + 1]->frame : open_end;
}

int CKeyFrameStore::FindKeyframeAt(float position, float sequence_length) const {
    const int count = GetKeyframeCount();
    if (count == 0) return -1;
    const auto covers = [&](int index) {
        return position >= keyframes[index]->frame && position < GetKeyframeEnd(index, FLT_MAX);
    };
    int low = 0, high = count, middle = count / 2;
    for (; middle != low; middle = (low + high) / 2) {
        if (covers(middle)) return middle;
        (position < keyframes[middle]->frame ? high : low) = middle;
    }
    const bool ends_sequence = middle == count - 1 && position == sequence_length &&
                               GetKeyframeEnd(middle, FLT_MAX) == sequence_length;
    return covers(middle) || ends_sequence ? middle : -1;
}

void CKeyFrameStore::RefreshStamp() {
    for (Keyframe* keyframe : keyframes) RaiseStampFrom(*keyframe);
}

}  // namespace skl
