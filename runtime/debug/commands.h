// The debugging aids of scripts: messages, switches, and reports on memory and resources.
#pragma once

#include <string>

#include "runtime/core/values/value.h"

namespace skl {

struct DebugSwitches {
    // For interpreted code. Native games can set them, to no effect.
    bool trace = false;
    bool ignore_bad_references = false;
};
inline DebugSwitches g_DebugSwitches;

// One line on the console, and for an attached debugger.
void Debug_ShowMessage(const std::string& text);

// Runs the command that the text begins with, if any. Gives a struct, which the reports fill; `quiet` keeps
// them off the console.
RValue Debug_RunCommand(const std::string& text, bool quiet);

}  // namespace skl
