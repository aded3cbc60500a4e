// The instances of a sequence's instance keys. All are made when it starts, and hidden outside their keys.
#pragma once

#include "runtime/sequences/playback/sequence_instance.h"

namespace skl {

class CInstance;

// Null when there is none for the key at the end of the path.
CInstance* SequenceInstance_FindTrackInstance(const CSequenceInstance& owner, const NodePath& path);

// Those that are still missing; on layer -1 they get depth 0. Their events may destroy the owner.
void SequenceInstance_CreateTrackInstances(CSequenceInstance& owner, const CSequence& sequence, int layer_id);

// Gives the keys of an object, or with kAll all keys, an instance or another object. Instances of that object
// are made once the sequence has started. The other keys get theirs now.
void SequenceInstance_OverrideObject(CSequenceInstance& owner, int object, int instance_or_object);

// Until the next evaluation they count as outside the sequence, though it still draws them.
void SequenceInstance_DetachInstances(CSequenceInstance& owner);

// Destroys those that the sequence has made, and lets go of the others.
void SequenceInstance_ReleaseTrackInstances(CSequenceInstance& owner);

}  // namespace skl
