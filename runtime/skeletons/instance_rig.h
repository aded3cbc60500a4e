// An instance's rig as the world knows it: its frame count, its bounding box and its collisions.
#pragma once

#include "runtime/world/hooks.h"

namespace skl {

class IBuffer;

std::unique_ptr<SkeletonAnimation> SkeletonAnimation_Create(const CSprite& sprite);

// The names of the slots whose attachment covers the point, the topmost first. The instance's angle is left
// out. Poses the rig.
std::vector<std::string> SkeletonAnimation_FindSlotsAt(CInstance& instance, Point point);

// The rigs of a room's instances, for a saved game.
void SkeletonRig_SerialiseRoom(IBuffer& out, const CRoom& room);
void SkeletonRig_DeserialiseRoom(IBuffer& in, const CRoom& room);

}  // namespace skl
