// "options.ini", the optional settings beside the data file.
#pragma once

#include "runtime/data/launch_options.h"

namespace skl {

// Adds to the options what the command line left open. Keys may stand in any section.
void Options_Read(const std::string& path, LaunchOptions& options);

}  // namespace skl
