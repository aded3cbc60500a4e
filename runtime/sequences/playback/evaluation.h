// Evaluates the tracks of a playing sequence at its head: fills the tree of nodes, and lets the tracks act.
#pragma once

#include "runtime/sequences/playback/sequence_instance.h"

namespace skl {

// Runs no scripts.
void Sequence_EvaluateTracks(const SequenceElement& element, const CSequence& sequence,
                             CSequenceInstance& instance);

}  // namespace skl
