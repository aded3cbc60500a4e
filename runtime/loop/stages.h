// The stages of a step that need more than one pass of one event. Run_Update calls them in their order.
#pragma once

#include "runtime/core/profile.h"

namespace skl {

void HandleAlarm();
void HandleJoystick();
void HandleInstanceMovement();
// Outside Room, Intersect Boundary and their counterparts for views.
void HandleOther();
void HandleCollision();

// The parts of a frame that a profiler tells apart.
enum class FrameMark {
    HandleCollision = 0,
    HandleStep = 4,
    HandleInstanceMovement = 5,
    UpdateActiveLists = 7,
    HandleAlarm = 8,
    HandleOther = 10,
    DrawRoom = 12,
    DrawTheRoom = 13,
    RoomSpeedSync = 20,
    DoAStep = 21,
};
inline constexpr int kProfileGroupFrame = 6;

inline ProfileScope Profile_Mark(FrameMark mark) { return {kProfileGroupFrame, static_cast<int>(mark)}; }

}  // namespace skl
