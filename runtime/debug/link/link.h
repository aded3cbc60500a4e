// The debugger link: a development tool connects over TCP to pause the game, look into it and profile it.
//
// The start-up never opens it; a program that wants it calls Debug_StartServer. Until then all of this does
// nothing. Game code is native, so there is no bytecode to break in or to step through.
#pragma once

#include <string>

#include "runtime/core/threads/thread.h"
#include "runtime/data/debug_message.h"

namespace skl {

struct DebugServerSetup {
    int port = 0;  // on the loopback address; with 0 the system picks one
    // Until a debugger connects, the link announces itself to this address, if there is one.
    std::string ping_address = {};
    int ping_port = 0;
};

// Gives the port, or -1. With g_Launch.wait_for_debugger it must precede the engine's start-up.
int Debug_StartServer(const DebugServerSetup& setup = {});
void Debug_Shutdown();

bool Debug_IsConnected();
bool Debug_IsRestarting();

// Before the global scripts run, so that the debugger misses nothing.
void Debug_WaitAtStartUp();
void Debug_OnEnterMainLoop();
void Debug_OnRoomChange();

// Once a frame, also while paused: answers the waiting requests.
void TickDebugger();

// Pauses, and serves the link until the debugger lets go. True when it did so with a step.
bool Debug_WaitWhilePaused();
// The same, with the report for the debugger to show. False without a debugger.
bool Debug_ReportError(const std::string& report);

// Both travel with the next frame update, and what does not fit is dropped. Console text may come from any
// thread, and is kept only while a debugger is connected.
void Debug_KeepMessage(DebugMessageKind kind, const std::string& text);
void Debug_AppendConsoleText(std::string_view text);

// Serves a connected debugger from another thread while a modal dialog holds up this one, which must not
// touch the game meanwhile.
class [[nodiscard]] DebuggerKeepAlive {
public:
    DebuggerKeepAlive();
    ~DebuggerKeepAlive();

private:
    Thread thread_;
};

// What the debugger's server reports. Requests are in requests.h.
void Debug_OnConnected();
void Debug_OnDisconnected();

}  // namespace skl
