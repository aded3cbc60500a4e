// What the tracks do to the world while they are evaluated, whether or not the head has moved.
#pragma once

#include "runtime/sequences/playback/head.h"
#include "runtime/sequences/playback/sequence_instance.h"

namespace skl {

// Where a walk over the tracks stands. A nested sequence has no instance of its own.
struct TrackContext {
    template <typename Key>
    ActiveKey<Key> find_key(CSequenceBaseTrack& track) const {
        return KeyframeStore_FindKey<Key>(track.GetLinkedKeyframeStore(), head.position, sequence.length);
    }

    const SequenceElement& element;
    CSequenceInstance& instance;
    NodePath& path;
    const CSequence& sequence;  // the innermost
    HeadMove head;              // of that sequence
};

// Notes the sprite, and queues the messages of its frames.
void SequenceTrack_EvaluateGraphic(const TrackContext& context, TrackEvalNode& node);

// Plays the sound of the key at the head, and stops the others.
void SequenceTrack_EvaluateAudio(const TrackContext& context, TrackEvalNode& node, const Matrix& to_room);

// Shows the instances of the key at the head and gives them what is animated; hides the others.
void SequenceTrack_EvaluateInstances(const TrackContext& context, TrackEvalNode& node, const Matrix& to_room);

// Steps the system that drawing has made.
void SequenceTrack_EvaluateParticles(const TrackContext& context, TrackEvalNode& node);

}  // namespace skl
