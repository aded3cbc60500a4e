// Start-up and shutdown of all that this folder holds.
#pragma once

#include <string_view>

namespace skl {

// Sets the file areas and loads the high scores.
void Storage_Init(std::string_view bundle_directory, std::string_view save_directory);

// Saves the high scores and the files that scripts left open, aborts transfers, and frees all buffers and
// data structures. Leaves everything ready for another Storage_Init.
void Storage_Shutdown();

}  // namespace skl
