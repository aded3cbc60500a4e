// What is left behind when the process crashes.
#pragma once

#include <string>

namespace skl {

// From now on a fatal signal writes its number and a back trace to the file before it ends the process.
void Crash_InstallReport(const std::string& file);

}  // namespace skl
