#include "runtime/sequences/model/track.h"

#include <unordered_map>

#include "runtime/sequences/model/parameter_track.h"
#include "runtime/sequences/properties/classes.h"

namespace skl {
namespace {

// It does not keep them alive.
struct TrackRegistry {
    int next_id = 0;
    std::unordered_map<int, CSequenceBaseTrack*> by_id;
} g_registry;

}  // namespace

void CTrackHolder::SetTracks(const std::vector<CSequenceBaseTrack*>& tracks) {
    for (CTrackHolder* old : std::exchange(tracks_, {})) old->holder_ = nullptr;
    for (CSequenceBaseTrack* track : tracks) {
        if (CTrackHolder* previous = std::exchange(track->holder_, this))
            std::erase(previous->tracks_, track);
        tracks_.push_back(track);
    }
}

bool CTrackHolder::IsWithin(const CTrackHolder& other) const {
    for (const CTrackHolder* holder = this; holder; holder = holder->holder_) {
        if (holder == &other) return true;
    }
    return false;
}

void CTrackHolder::Trace(Tracer& tracer) const {
    tracer.mark_all(tracks_);
    tracer.mark(holder_);
}

CSequenceBaseTrack::CSequenceBaseTrack(TrackType track_type) : CSequenceBaseTrack(track_type, kTrackClass) {}

CSequenceBaseTrack::CSequenceBaseTrack(TrackType track_type, const NativeClass& native_class)
    : CTrackHolder(SequenceObjectKind::kTrack, native_class),
      id(g_registry.next_id++),
      type(track_type),
      keyframeStore(TrackType_HasKeys(type) ? GC_New<CKeyFrameStore>() : nullptr) {
    g_registry.by_id[id] = this;
}

CSequenceBaseTrack* CSequenceBaseTrack::ResolveLink() {
    if (link_target_ || !linkTargetId) return link_target_;
    const auto found = g_registry.by_id.find(*linkTargetId);
    return link_target_ = found == g_registry.by_id.end() ? nullptr : found->second;
}

// The walk is limited, because the chain may also end in a loop that this track is no part of.
CSequenceBaseTrack* CSequenceBaseTrack::GetLinkedTrack() {
    CSequenceBaseTrack* track = ResolveLink();
    for (size_t left = g_registry.by_id.size(); track && track != this && left > 0; --left)
        track = track->ResolveLink();
    return track == this ? nullptr : link_target_;
}

void CSequenceBaseTrack::Trace(Tracer& tracer) const {
    CTrackHolder::Trace(tracer);
    tracer.mark_all(curves);
    tracer.mark(keyframeStore);
    tracer.mark(link_target_);
}

void CSequenceBaseTrack::PreRelease() {
    for (CAnimCurve* curve : curves) AnimCurve_Destroy(*curve);
    const auto found = g_registry.by_id.find(id);
    if (found != g_registry.by_id.end() && found->second == this) g_registry.by_id.erase(found);
}

CSequenceClipMaskTrack::CSequenceClipMaskTrack()
    : CSequenceBaseTrack(TrackType::ClipMask, kClipMaskTrackClass) {}

void CSequenceClipMaskTrack::Trace(Tracer& tracer) const {
    CSequenceBaseTrack::Trace(tracer);
    tracer.mark(mask);
    tracer.mark(subject);
}

CSequenceBaseTrack* SequenceTrack_Create(TrackType type) {
    switch (type) {
        case TrackType::Real: return GC_New<CSequenceRealTrack>();
        case TrackType::Colour: return GC_New<CSequenceColorTrack>();
        case TrackType::ClipMask: return GC_New<CSequenceClipMaskTrack>();
        case TrackType::ClipMask_Mask:
        case TrackType::ClipMask_Subject:
        case TrackType::Group: return GC_New<CSequenceBaseTrack>(type);
        case TrackType::Message:
        case TrackType::Moment: return nullptr;
        default: return TrackType_HasKeys(type) ? GC_New<CSequenceBaseTrack>(type) : nullptr;
    }
}

void SequenceTrack_ResetIds() { g_registry = {}; }

}  // namespace skl
