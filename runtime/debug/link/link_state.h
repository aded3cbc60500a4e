// The state of the debugger link. Private to this folder.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "runtime/core/collector/gc.h"
#include "runtime/data/debug_message.h"
#include "runtime/net/server.h"

namespace skl {

struct DebugMessage {
    DebugMessageKind kind;
    std::string text;
};

// Whether the game is paused is g_World.waiting_for_debugger.
struct DebuggerLink {
    std::unique_ptr<zvServer> server;
    bool connected = false;
    bool in_dialog = false;  // requests run on another thread, which has neither the window nor the GPU

    std::string ping_address;
    int ping_port = 0;
    int ping_socket = -1;
    std::optional<int64_t> last_ping;

    bool breakpoints_received = false;
    bool step_requested = false;
    bool restart_pending = false;
    bool quit_requested = false;

    int selected_instance = -1;
    bool left_button_down = false;

    // Waiting to be fetched.
    std::string pending_error;
    std::vector<DebugMessage> messages;
    std::vector<float> fps_samples;  // of a game with layers; others send only the mean
    float fps_total = 0;
    int fps_count = 0;

    // Variables below this slot go by number: the debugger has been sent their names.
    int known_variable_bound = 0;
    // Weak references to the objects and arrays that were sent, by address.
    std::unordered_map<uint64_t, Rooted> handles;
    size_t handles_after_pruning = 0;
};

inline DebuggerLink g_DebuggerLink;

// What the consoles have printed while a debugger is connected. Any thread may print.
struct DebuggerConsole {
    std::mutex lock;
    bool open = false;
    std::string text;
};
inline DebuggerConsole g_DebuggerConsole;

void Debug_SetRunState(bool paused);

}  // namespace skl
