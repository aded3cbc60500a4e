// Loading comma-separated text into a grid of strings.
#pragma once

#include <string_view>

namespace skl {

// A row per line, as wide as the first. Gives the grid's index, or -1 for a missing or empty file.
int Support_LoadCsv(std::string_view file_name);

}  // namespace skl
