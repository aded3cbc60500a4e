// Tests of a posed skeleton against other shapes.
#pragma once

#include "runtime/skeletons/rig/bounds.h"
#include "runtime/sprites/sprite.h"

namespace skl {

// Only edges count, and the rectangle's diagonal: one shape may lie inside the other without a hit.
bool Bounds_CollideRect(const rig::Bounds& bounds, const RectF& rectangle);
bool Bounds_CollideBounds(const rig::Bounds& bounds, const rig::Bounds& other);

// These try every whole point where the two boxes overlap.
bool Bounds_CollideEllipse(const rig::Bounds& bounds, const SpritePose& pose, const RectF& ellipse);
bool Bounds_CollideSpriteMask(const rig::Bounds& bounds, const CSprite& sprite, const RectF& sprite_box,
                              const SpritePose& sprite_pose);

// By its picture or its bounding box, which is taken to be convex.
bool Slot_Covers(const rig::Skeleton& skeleton, int slot, Point point);

}  // namespace skl
