// The log and the assertions of Tolv, the library under rollback games.
#pragma once

#include "runtime/base/text.h"

namespace skl {

// True for an environment variable that is "true" or a number other than 0.
bool Tolv_EnvFlag(const char* name);

// Silent unless "tolv_log" is set. With "tolv_log_file" too, it goes to a file and not to standard output.
// Both are read once in a process.
void Tolv_Log(const char* pattern, ...) SKL_PRINTF(1, 2);

// Shows the failure and throws FatalExit.
[[noreturn]] void Tolv_AssertFailed(const char* condition, const char* file, int line);

}  // namespace skl
