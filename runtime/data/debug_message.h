// Telling an attached debugger what the game does.
#pragma once

#include <string>

#include "runtime/base/hook.h"
#include "runtime/data/game_data.h"

namespace skl {

enum class DebugMessageKind { Script = 1, Game = 2, Graphics = 4 };

// Set by the shell.
inline Hook<void(DebugMessageKind kind, const std::string& text)> g_DebugMessageHook;

// Dropped unless the data file allows a debugger.
inline void Debug_QueueMessage(DebugMessageKind kind, const std::string& text) {
    if (Data_LayerMode() && !g_GameData.header.debugger_disabled) g_DebugMessageHook(kind, text);
}

}  // namespace skl
