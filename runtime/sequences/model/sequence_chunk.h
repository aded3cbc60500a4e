// Reads sequences from the data file. docs/data-file.md has the layout.
#pragma once

#include "runtime/data/reader.h"
#include "runtime/sequences/model/sequence.h"

namespace skl {

// The chunk SEQN. Links count tracks over the whole file, so it is read after the sprites; and before the
// rooms, which keep only the sequences that exist.
void Sequence_LoadChunk(Chunk chunk);

void Sequence_ReadRecord(CSequence& sequence, DataReader record);

// Puts the functions that the records name into the members of the sequences and of their moments.
void Sequence_Prepare();

}  // namespace skl
