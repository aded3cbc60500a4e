// What rooms and instances ask of this module through their hooks, and its reset.
#pragma once

#include "runtime/world/hooks.h"

namespace skl {

// From the settings that the room has read.
void Physics_CreateRoomWorld(CRoom& room, int fps);
void Physics_CopyRoomWorld(CRoom& room, const CRoom& source);
void Physics_ResumeRoomWorld(CRoom& room);
std::optional<float> Physics_MetresPerPixel(const CRoom& room);

// With the material of the instance's object.
void Physics_CreateObjectBody(CRoom& room, CInstance& instance, const PhysicsShape& shape);

// After the rooms have been freed.
void Physics_Reset();

}  // namespace skl
