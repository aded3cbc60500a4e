// Reads the tracks, keyframes and keys within a sequence's record.
#pragma once

#include "runtime/data/reader.h"
#include "runtime/sequences/model/track.h"

namespace skl {

// The holder gets them in the reverse of their order in the file.
void SequenceTrack_ReadList(CTrackHolder& holder, int count, DataReader& record, int depth = 0);

// The type must have keys.
Keyframe& Keyframe_Read(DataReader& record, TrackType type);

}  // namespace skl
