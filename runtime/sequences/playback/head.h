// The movement of a play head, and what follows from it for keyframes, nested sequences and sprites.
#pragma once

#include "runtime/sequences/model/sequence.h"

namespace skl {

struct HeadMove {
    float position = 0;
    float previous = 0;
    float direction = 1;  // after any bounce
};

// The keyframes that the head has passed, in the order in which it did. It passes one when it leaves that
// frame, or arrives at an end of the sequence with it. `step` is how far it was to move.
std::vector<Keyframe*> KeyframeStore_FindCrossed(const CKeyFrameStore& store, const CSequence& sequence,
                                                 const HeadMove& head, float step, bool wrapped);

// The move of a sequence that runs within another, from times that do not know its loop mode yet.
HeadMove Sequence_WrapMove(const CSequence& sequence, HeadMove head);

// What a sequence track shows at the head. Its keys count in whole frames.
struct NestedSequence {
    explicit operator bool() const { return sequence != nullptr; }

    ActiveKey<CSequenceTrackKey> key{};
    CSequence* sequence = nullptr;
    float rate = 1;  // its frames for each of the outer one
};
NestedSequence SequenceTrack_FindNested(CSequenceBaseTrack& track, const CSequence& outer, float head);

}  // namespace skl
