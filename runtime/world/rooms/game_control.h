// Asking for another room or the game's end, and running out of lives or health.
#pragma once

namespace skl {

// Carried out at the end of the frame.
void Command_RoomGoto(int room);
void Command_RoomGotoNext();
void Command_RoomGotoPrevious();
void Command_GameRestart();
void Command_GameEnd();
// game_end: Command_GameEnd, once, and the line that reports g_World.exit_code.
void Game_End();

// These perform No More Lives and No More Health when the value drops to 0 or below.
void Run_SetLives(int lives);
void Run_SetHealth(double health);

}  // namespace skl
