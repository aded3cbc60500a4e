// The game-speed clock: the frame rate that the game asks for, and the game time that has passed.
#pragma once

#include <cstdint>

namespace skl {

struct GameSpeedClock {
    int64_t accumulated_us = 0;
    int64_t last_tick_us = 0;
    int64_t last_frame_us = 0;
    double target_fps = 0;  // 0: unlimited
    bool paused = false;
};

// World_Reset resets it.
inline GameSpeedClock g_GameSpeed;

void GameSpeed_Tick();

// The target; while unlimited the rate of the last frame, or 30 before the first.
inline double GameSpeed_GetFPS() {
    if (g_GameSpeed.target_fps > 0) return g_GameSpeed.target_fps;
    return g_GameSpeed.last_frame_us > 0 ? 1e6 / static_cast<double>(g_GameSpeed.last_frame_us) : 30;
}

// Both start the game time again.
void GameSpeed_SetFPS(double fps);
inline void GameSpeed_Reset() { GameSpeed_SetFPS(g_GameSpeed.target_fps); }

// What room_speed reads: the game speed, in older data the current room's speed.
double Run_GetRoomSpeed();

}  // namespace skl
