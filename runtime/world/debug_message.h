// Telling an attached debugger what the game does.
#pragma once

#include <string>

#include "runtime/data/game_data.h"
#include "runtime/world/hooks.h"

namespace skl {

inline void Debug_QueueMessage(const std::string& text) {
    if (Data_LayerMode() && !g_GameData.header.debugger_disabled) g_WorldHooks.debugger.send_message(text);
}

}  // namespace skl
