// What happens between frames: ending a room and starting the next, and starting, restarting and ending the
// game.
#pragma once

#include "runtime/base/hook.h"

namespace skl {

// Acts on the room-change request; true when the game ends.
bool Run_ProcessRoomChange();

// Between the end of a game and its restart.
inline Hook<void()> g_GameRestartHook;

void SwitchRoom(int index);
void Run_EndRoom(bool game_ending);
void Run_StartRoom(int index, bool game_starting);
// For a game that was saved in the middle of that.
void Run_GoOnStarting();

// Before the main loop, and after it.
void Run_Start();
void Run_GameEnd();
void Run_StartGame();

// Applies the header and the options of the data file that was read.
void Run_ResetForGame();

}  // namespace skl
