// The start, the restart and the end of the game.
#include "runtime/audio/playback.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/memory.h"
#include "runtime/core/reports/unhandled.h"
#include "runtime/data/game_data.h"
#include "runtime/draw/text.h"
#include "runtime/extensions/extensions.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/render_states.h"
#include "runtime/input/gamepad.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/frame.h"
#include "runtime/loop/room_change.h"
#include "runtime/loop/room_render.h"
#include "runtime/particles/particles.h"
#include "runtime/platform/events.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/hooks.h"
#include "runtime/world/layers/layer_effects.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

bool end_requested() {
    return g_World.room_request == kRequestGameEnd || g_World.room_request == kRequestQuit;
}

void start_first_room() {
    const int first = g_World.room_request >= 0 ? g_World.room_request : Room_GetFirst();
    if (end_requested() || first < 0) {
        g_DebugConsole.Output("Game ended before loading first room\n");
        g_World.running = false;
        return;
    }
    g_ReleaseConsole.Output("About to startroom\n");
    Run_StartRoom(first, true);
    if (g_World.room_request >= 0) SwitchRoom(g_World.room_request);
}

void close(CRoom& room) {
    for (const RoomView& view : room.views) {
        if (CCamera* camera = Camera_Get(view.camera_id)) camera->persistent_room = false;
    }
    room.Close();
}

// The last one goes first, since its events may save the game with all the others.
void close_live_rooms() {
    if (g_World.room) close(*g_World.room);
    for (const std::unique_ptr<CRoom>& room : Room_Table().live) {
        if (room && room.get() != g_World.room) close(*room);
    }
    g_World.room = nullptr;
    Room_Table().live.clear();
    Camera_RoomEnd();
}

void end_game() {
    Run_EndRoom(true);
    close_live_rooms();
    if (!Extension_Finalize()) return;
    Window_SetCursor(kCursorDefault);
    Audio_StopAll(true);
    Text_ResetState();
    g_RenderStates = {};
    Graphics_ResetRenderStates();
    Instance_ResetCollisionTree();
    Effects_RemoveAllLayerEffects();
    GC_CollectAll();
}

void restart() {
    Run_GameEnd();
    g_GameRestartHook();
    Particles_FreeAll();
    Gamepad_PostDiscoveredForAll();
    Run_StartGame();
}

}  // namespace

bool Run_ProcessRoomChange() {
    if (end_requested()) {
        g_World.running = false;
        return true;
    }
    if (!RoomChangePending()) return false;
    if (g_World.room_request >= 0) {
        SwitchRoom(g_World.room_request);
    } else if (g_World.room_request == kRequestRestart) {
        restart();
    } else if (std::exchange(g_World.room_request, kNoRoomChange) == kRequestLoad) {
        IO_Clear();  // game_load has queued the load itself
    }
    g_WorldHooks.debugger.room_changed();
    return false;
}

void Run_StartGame() {
    Effects_Init();
    g_ReleaseConsole.Output("Done g_EffectsManager.Init()\n");
    Graphics_ResetRenderStates();
    g_ReleaseConsole.Output("Done RenderStateManager\n");
    ObjectLists_Build();
    g_ReleaseConsole.Output("Done ObjectLists\n");
    if (!Extension_Initialize()) return;
    g_ReleaseConsole.Output("Done Extension_Initialize\n");

    RoomTable& rooms = Room_Table();
    rooms.live.resize(Room_GetCount());
    if (!rooms.carried.empty()) {
        g_ReleaseConsole.Output("Doing Persistent Instances\n");
        rooms.carried.clear();
        g_ReleaseConsole.Output("Done Persistent Instances\n");
    }
    if (!g_World.waiting_for_debugger) start_first_room();
    MemoryManager_PrintUsage();
}

void Run_Start() {
    if (!std::exchange(g_World.running, true)) Run_StartGame();
    g_World.waiting_for_debugger = false;
    ProcessMessages();
    g_ReleaseConsole.Output("**********************************.\n");
    g_ReleaseConsole.Output("Entering main loop.\n");
    g_ReleaseConsole.Output("**********************************.\n");
    Run_StartFrameTiming();
    g_WorldHooks.debugger.enter_main_loop();
    if (g_World.waiting_for_debugger) g_ReleaseConsole.Output("...Waiting for debugger to connect...\n");
}

void Run_GameEnd() { Error_ReportingUnhandled(end_game); }

void Run_ResetForGame() {
    if (Data_LayerMode()) GameSpeed_SetFPS(g_GameData.header.frame_rate);
    g_World.globals = {};
    Window_SetCursor(g_GameData.options.show_cursor ? kCursorDefault : kCursorNone);
    Graphics_SetTextureInterpolation(g_GameData.options.interpolate_textures);
    Render_Reset();
}

}  // namespace skl
