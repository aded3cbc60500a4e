// Which module reads which chunk of the data file.
#pragma once

#include "runtime/data/container.h"

namespace skl {

// Reads all assets, after the header and the code. Chunks that nobody knows are passed over.
void GameData_ProcessChunks(const Container& file);

}  // namespace skl
