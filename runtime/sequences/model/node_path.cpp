#include "runtime/sequences/model/node_path.h"

namespace skl {
namespace {

struct TrackWalk {
    void walk(const CSequence& sequence) {
        if (const PathStep step{path, sequence}) {
            for (CSequenceBaseTrack* track : sequence.tracks()) walk(*track);
        }
    }

    void walk(CSequenceBaseTrack& track) {
        const PathStep step(path, track);
        if (!step) return;
        visit(track, path);
        if (track.type == TrackType::Sequence) walk_nested(track.GetLinkedKeyframeStore());
        if (const auto* clip = dynamic_cast<const CSequenceClipMaskTrack*>(&track)) {
            for (CSequenceBaseTrack* part : {clip->mask, clip->subject}) {
                if (part && std::ranges::count(track.tracks(), part) == 0) walk(*part);
            }
        }
        for (CSequenceBaseTrack* child : track.tracks()) walk(*child);
    }

    void walk_nested(const CKeyFrameStore* store) {
        if (!store) return;
        for (const Keyframe* keyframe : store->keyframes) {
            Keyframe_ForEachKey<CSequenceTrackKey>(*keyframe, path, [&](const CSequenceTrackKey& key) {
                if (const CSequence* nested = Sequence_Get(key.sequence)) walk(*nested);
            });
        }
    }

    const std::function<void(CSequenceBaseTrack&, NodePath&)>& visit;
    NodePath path{};
};

}  // namespace

void Sequence_ForEachTrack(const CSequence& sequence,
                           const std::function<void(CSequenceBaseTrack&, NodePath&)>& visit) {
    TrackWalk{visit}.walk(sequence);
}

std::vector<int> Sequence_GetObjects(const CSequence& sequence) {
    std::vector<int> objects;
    for (const auto& [key, path] : Sequence_ListKeys<CInstanceTrackKey>(sequence)) {
        const int object = key->objectIndex;
        if (object != -1 && std::ranges::count(objects, object) == 0) objects.push_back(object);
    }
    return objects;
}

}  // namespace skl
