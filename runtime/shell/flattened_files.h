// Some stores ship a game as one flat folder, with "@" in a file's name for each separator of its real path.
#pragma once

#include <filesystem>

namespace skl {

// Moves each such file of the folder to its real path. Never overwrites, and never leaves the folder.
void Shell_RestoreFlattenedFiles(const std::filesystem::path& folder);

}  // namespace skl
