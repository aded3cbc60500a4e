// Extracting a zip archive into the save area.
#pragma once

#include <string>
#include <vector>

namespace skl {

// Gives one path per entry of the archive, and none when it cannot be opened. An entry that is damaged, or
// whose name would leave the destination, is reported on the console and not written; neither is an empty
// one.
std::vector<std::string> Command_UnzipArchive(const std::string& archive_path,
                                              const std::string& destination);

}  // namespace skl
