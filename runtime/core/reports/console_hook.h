// Where the debugger link hears the consoles.
#pragma once

#include <string_view>

#include "runtime/base/hook.h"

namespace skl {

// Receives the text of both consoles, from any thread. It must not print.
inline Hook<void(std::string_view text)> g_ConsoleHook;

}  // namespace skl
