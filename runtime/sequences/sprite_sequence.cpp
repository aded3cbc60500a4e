#include "runtime/sequences/sprite_sequence.h"

#include <cfloat>

#include "runtime/base/numeric.h"
#include "runtime/sequences/model/sequence_chunk.h"
#include "runtime/sequences/playback/events.h"

namespace skl {

const CKeyFrameStore* SpriteSequence::GetFrameKeyframes() const {
    const bool has_frames = !tracks().empty() && tracks()[0]->type == TrackType::SpriteFrames;
    return has_frames ? tracks()[0]->GetLinkedKeyframeStore() : nullptr;
}

float SpriteSequence::FrameWithin(const CSequence& outer, float outer_frames) const {
    return FrameAt(
        Sequence_WrapMove(*this, {outer_frames * outer.GetRateOf(playbackSpeed, playbackSpeedType)})
            .position);
}

int SpriteSequence::KeyCount() const {
    const CKeyFrameStore* store = GetFrameKeyframes();
    return store ? store->GetKeyframeCount() : 0;
}

FrameSequence::Key SpriteSequence::KeyAt(int key_index) const {
    const Keyframe& keyframe = *GetFrameKeyframes()->keyframes[key_index];
    return {keyframe.frame, keyframe.length};
}

float SpriteSequence::ImageAt(float position) const {
    const CKeyFrameStore* store = GetFrameKeyframes();
    const int found = store ? store->FindKeyframeAt(position, FLT_MAX) : -1;
    if (found < 0) return -1;
    const Keyframe& current = *store->keyframes[found];
    const Keyframe* next = found + 1 < store->GetKeyframeCount() ? store->keyframes[found + 1] : nullptr;
    const auto* key = current.FirstKey<CSpriteFramesTrackKey>();
    const auto* next_key = next ? next->FirstKey<CSpriteFramesTrackKey>() : nullptr;
    if (!key) return next_key ? static_cast<float>(next_key->imageIndex) : -1;

    const auto image = static_cast<float>(key->imageIndex);
    const float elapsed = position - current.frame;
    if (!next_key) return elapsed / (current.length != 0 ? current.length : 1) + image;
    return elapsed / (next->frame - current.frame) * (static_cast<float>(next_key->imageIndex) - image) +
           image;
}

float SpriteSequence::FrameAt(float position) const {
    const auto key = KeyframeStore_FindKey<CSpriteFramesTrackKey>(GetFrameKeyframes(), position, length);
    return key ? static_cast<float>(key->imageIndex) : -1;
}

bool SpriteSequence::ApplyLoopMode(float& position, float& direction) const {
    return Sequence_ApplyLoopMode(*this, position, direction).wrapped;
}

void SpriteSequence::QueueMessageEvents(int element_id, float from, float to, float step) const {
    Sequence_QueueMessageEvents(*this, element_id, {to, from, step}, step);
}

void Sequence_ReadForSprite(CSprite& sprite, DataReader record) {
    auto* sequence = GC_New<SpriteSequence>();
    Sequence_ReadRecord(*sequence, record);
    sprite.sequence = sequence;
    sprite.xoffset = to_int(sequence->xorigin);
    sprite.yoffset = to_int(sequence->yorigin);
    sprite.ComputeCullRadius();
}

}  // namespace skl
