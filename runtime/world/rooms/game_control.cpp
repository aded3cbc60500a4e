#include "runtime/world/rooms/game_control.h"

#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/data/debug_message.h"
#include "runtime/data/game_data.h"
#include "runtime/world/hooks.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

void quit_with_error(const std::string& message) {
    g_World.room_request = kRequestQuit;
    Error_Raise("%s", message.c_str());
}

}  // namespace

void Command_RoomGoto(int room) {
    if (g_World.room_request == kRequestQuit || g_World.room_request == kRequestGameEnd)
        return g_DebugConsole.Output("Unable to change room when exiting the game\n");
    g_World.globals.transition_kind = 0;
    if (!Room_Exists(room)) return quit_with_error(format("Unexisting room number: %d", room));
    g_World.room_request = room;
}

void Command_RoomGotoNext() {
    if (g_World.room_index == Room_GetLast())
        return quit_with_error("Moving to next room after the last room.");
    Command_RoomGoto(Room_GetNext(g_World.room_index));
}

void Command_RoomGotoPrevious() {
    if (g_World.room_index == Room_GetFirst())
        return quit_with_error("Moving to previous room before the first room.");
    Command_RoomGoto(Room_GetPrevious(g_World.room_index));
}

void Command_GameRestart() {
    g_World.room_request = kRequestRestart;
    Debug_QueueMessage(DebugMessageKind::Game, "Game restarted");
}

void Command_GameEnd() {
    if (g_WorldHooks.debugger.is_restarting()) return;
    const ScopedValue ending(g_World.game_ending, true);
    for (const CCode* code : std::exchange(g_GameData.game_end_code, {})) {
        if (code) Code_Execute(*code, &GlobalObject(), &GlobalObject());
    }
    g_World.room_request = kRequestGameEnd;
}

void Game_End() {
    if (g_World.game_ending) return;
    Command_GameEnd();
    g_ReleaseConsole.Output("###game_end###%d\n", g_World.exit_code);
}

void Run_SetLives(int lives) {
    if (std::exchange(g_World.globals.lives, lives) > 0 && lives <= 0)
        PerformEventAll(kEventOther, kOtherNoMoreLives);
}

void Run_SetHealth(double health) {
    if (std::exchange(g_World.globals.health, health) > 0 && health <= 0)
        PerformEventAll(kEventOther, kOtherNoMoreHealth);
}

}  // namespace skl
