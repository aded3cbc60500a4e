// Reads animation curves: the chunk ACRV, and those that are embedded in tracks.
#pragma once

#include "runtime/data/reader.h"
#include "runtime/sequences/curves/curve.h"

namespace skl {

// Before anything else enters the table, so that a curve's index is its place in the chunk.
void AnimCurve_LoadChunk(Chunk chunk);

CAnimCurve* AnimCurve_ReadEmbedded(DataReader& record, bool into_table);

}  // namespace skl
