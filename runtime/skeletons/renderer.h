// Turns a posed skeleton into triangles for the batcher, and its bounds into lines.
#pragma once

#include "runtime/skeletons/rig/bounds.h"
#include "runtime/skeletons/skeleton_sprite.h"

namespace skl {

// Of the pose, only the angle, the colour and the alpha are still to be applied.
void SkeletonSprite_DrawSkeleton(const SkeletonSprite& sprite, const rig::Skeleton& skeleton,
                                 const SpritePose& pose);

// The extents and then each polygon, in the draw colour.
void SkeletonSprite_DrawBounds(const rig::Bounds& bounds);

void SkeletonRenderer_Reset();

}  // namespace skl
