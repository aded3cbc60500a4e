#include "runtime/world/time/game_speed.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/data/game_data.h"
#include "runtime/platform/clock.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {

void GameSpeed_Tick() {
    GameSpeedClock& clock = g_GameSpeed;
    // With a target, game time moves in fixed steps whatever the real time does.
    clock.last_frame_us =
        clock.target_fps > 0 ? to_int(1e6 / clock.target_fps) : Timing_GetMicroseconds() - clock.last_tick_us;
    clock.last_tick_us += clock.last_frame_us;
    if (!clock.paused) clock.accumulated_us += clock.last_frame_us;
}

void GameSpeed_SetFPS(double fps) {
    g_GameSpeed = {.last_tick_us = Timing_GetMicroseconds(), .target_fps = fps};
}

double Run_GetRoomSpeed() {
    return Data_LayerMode() || !g_World.room ? GameSpeed_GetFPS() : g_World.room->speed;
}

}  // namespace skl
