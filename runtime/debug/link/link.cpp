#include "runtime/debug/link/link.h"

#include "runtime/core/reports/console.h"
#include "runtime/data/launch_options.h"
#include "runtime/debug/link/link_state.h"
#include "runtime/debug/profiler/profiler.h"
#include "runtime/graphics/display_state.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/frame.h"
#include "runtime/net/network.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/events.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr int kMostDebuggers = 1;
constexpr std::string_view kPing = "DHT:Ujwc";
constexpr int64_t kPingInterval = 500'000, kKeepAliveInterval = 16'000, kWaitInterval = 1000;
constexpr size_t kMostMessages = 4096, kLongestMessage = 511, kMostConsoleText = 32766, kMostSamples = 128;

DebuggerLink& link = g_DebuggerLink;

void ping_when_due() {
    const int64_t now = Timing_GetMicroseconds();
    if (link.ping_socket < 0 || (link.last_ping && now - *link.last_ping <= kPingInterval)) return;
    link.last_ping = now;
    g_ReleaseConsole.Output("PingIP %s Port:%d\n", link.ping_address.c_str(), link.ping_port);
    const std::scoped_lock lock(g_SocketMutex);
    if (zvSocket* socket = Socket_Get(link.ping_socket))
        g_DebugConsole.Output("---sent= %d\n",
                              socket->SendDatagram(link.ping_address, link.ping_port, as_bytes(kPing), true));
}

void DebuggerDestroyIPSocket() {
    if (link.ping_socket < 0) return;
    g_ReleaseConsole.Output("DebuggerDestroyIPSocket %d\n", link.ping_socket);
    Socket_DestroyIndex(std::exchange(link.ping_socket, -1));
}

void open_console(bool open) {
    const std::scoped_lock lock(g_DebuggerConsole.lock);
    g_DebuggerConsole.open = open;
    g_DebuggerConsole.text.clear();
}

int instance_at(ScreenPoint point) {
    for (CInstance* instance : World_ActiveInstances())
        if (instance->IsAlive() && instance->CollisionPoint(point.x, point.y, true)) return instance->i_id;
    return -1;
}

// No step samples the input while the game is paused, so this looks at the mouse itself.
void Debug_PickInstanceUnderMouse() {
    const MouseState& mouse = IO_PendingMouse();
    const bool down = mouse.buttons[kLeftButton - 1].down;
    if (std::exchange(link.left_button_down, down) || !down) return;
    const ScreenPoint point = Graphics_WindowToPicture(mouse.position);
    link.selected_instance = instance_at(Graphics_WindowToRoom(point.x, point.y));
}

void sample_frame_rate() {
    if (!Data_LayerMode()) {
        link.fps_total += g_Frame.fps_real;
        ++link.fps_count;
    } else if (link.fps_samples.size() < kMostSamples) {
        link.fps_samples.push_back(g_Frame.fps_real);
    }
}

// Closing the window ends the wait too. It shows only by clearing `running`, which is not yet set at
// start-up.
template <typename Condition>
void tick_while(Condition waiting) {
    const bool was_running = std::exchange(g_World.running, true);
    while (link.server && g_World.running && waiting()) {
        ProcessMessages();
        TickDebugger();
        Timing_Sleep(kWaitInterval, false);
    }
    if (!g_World.running) g_World.room_request = kRequestQuit;
    g_World.running &= was_running;
}

}  // namespace

int Debug_StartServer(const DebugServerSetup& setup) {
    Debug_Shutdown();
    auto server = std::make_unique<zvServer>(false);
    if (server->Start(eSocketType_tcp, setup.port, kMostDebuggers, true) != 0) return -1;
    link.server = std::move(server);
    link.ping_address = setup.ping_address;
    link.ping_port = setup.ping_port;
    if (!setup.ping_address.empty()) link.ping_socket = Network_CreateSocket(eSocketType_udp);
    return link.server->port();
}

void Debug_Shutdown() {
    DebuggerDestroyIPSocket();
    open_console(false);
    link = {};
}

bool Debug_IsConnected() { return link.connected; }
bool Debug_IsRestarting() { return link.restart_pending; }

void Debug_WaitAtStartUp() {
    if (!link.server || !g_Launch.wait_for_debugger) return;
    g_ReleaseConsole.Output("Waiting for debugger to connect...\n");
    tick_while([] { return g_World.waiting_for_debugger || !link.breakpoints_received; });
}

void Debug_OnEnterMainLoop() {
    if (!g_GameData.header.debugger_disabled)
        Profiler_Init(g_Launch.profile_dump_file, g_Launch.profile_dump_seconds);
    if (link.server && g_Launch.wait_for_debugger) Debug_SetRunState(true);
}

void Debug_OnRoomChange() { link.restart_pending = false; }

void TickDebugger() {
    if (!link.server) return;
    link.server->Process();
    ping_when_due();
    g_World.waiting_for_debugger ? Debug_PickInstanceUnderMouse() : sample_frame_rate();
    if (link.connected || !link.quit_requested) return;
    g_ReleaseConsole.Output("Killing debug server\n");
    Debug_Shutdown();
}

void Debug_SetRunState(bool paused) {
    Profiler_SetSuspended(paused || link.in_dialog);
    g_World.waiting_for_debugger = paused;
    if (!paused && !link.in_dialog && !Window_IsFullscreen()) Win32_BringWindowToFront();
}

bool Debug_WaitWhilePaused() {
    if (!link.server) return false;
    link.step_requested = false;
    Debug_SetRunState(true);
    tick_while([] { return g_World.waiting_for_debugger; });
    return link.step_requested;
}

bool Debug_ReportError(const std::string& report) {
    if (!link.connected) return false;
    link.pending_error = report;
    Debug_WaitWhilePaused();
    link.pending_error.clear();
    return true;
}

void Debug_KeepMessage(DebugMessageKind kind, const std::string& text) {
    if (link.server && link.messages.size() < kMostMessages)
        link.messages.push_back({kind, text.substr(0, kLongestMessage)});
}

void Debug_AppendConsoleText(std::string_view text) {
    const std::scoped_lock lock(g_DebuggerConsole.lock);
    std::string& kept = g_DebuggerConsole.text;
    if (g_DebuggerConsole.open && kept.size() + text.size() <= kMostConsoleText) kept += text;
}

DebuggerKeepAlive::DebuggerKeepAlive() {
    if (!link.connected) return;
    link.in_dialog = true;
    Profiler_SetSuspended(true);
    thread_.Start("Debugger Thread", ThreadPriority::Normal, [](Thread& thread) {
        do {
            link.server->Process();
        } while (thread.SleepFor(kKeepAliveInterval));
    });
}

DebuggerKeepAlive::~DebuggerKeepAlive() {
    thread_.Stop();
    if (std::exchange(link.in_dialog, false)) Profiler_SetSuspended(g_World.waiting_for_debugger);
}

void Debug_OnConnected() {
    DebuggerDestroyIPSocket();
    link.connected = true;
    open_console(true);
    g_ReleaseConsole.Output("Debugger connected\n");
}

void Debug_OnDisconnected() {
    Debug_SetRunState(false);
    link.connected = false;
    open_console(false);
    g_ReleaseConsole.Output("Debugger disconnected\n");
    g_Frame.pacing_enabled = true;
    Profiler_SetEnabled(false);
    // The next debugger has been sent neither.
    link.handles.clear();
    link.known_variable_bound = 0;
}

}  // namespace skl
