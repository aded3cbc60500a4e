// The last stop of a script error that nothing caught: the game's own handler, or else the error dialog.
#pragma once

#include "runtime/core/reports/error.h"
#include "runtime/core/values/value.h"

namespace skl {

// Undefined is none. Gives the handler that it replaces.
RValue Error_SetUnhandledHandler(RValue handler);

// The handler gets a struct of message, longMessage, script and stacktrace, and the number that it gives is
// the exit code, thrown as FatalExit. False when there is no handler, or it failed too.
bool Error_RunUnhandledHandler(const ZVSKLException& error);

void Error_ShowDialog(const std::string& report);

}  // namespace skl
