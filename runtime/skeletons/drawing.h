// The ways to pose a skeleton sprite and draw it. The image index of a pose is the frame.
#pragma once

#include "runtime/skeletons/skeleton_rig.h"

namespace skl {

// No name stands for the first animation, and for the default skin.
struct SkeletonLook {
    SkeletonRig::Name animation{}, skin{};
};

// With the rig of the drawing instance, if that shows this sprite.
void SkeletonSprite_DrawForInstance(const CSprite& sprite, SpritePose pose);

// The instance, which may be null, shows this sprite, and its rig keeps the look afterwards.
void SkeletonSprite_DrawAnimation(const CSprite& sprite, const SkeletonLook& look, const SpritePose& pose,
                                  CInstance* instance);
// The image index is in seconds.
void SkeletonSprite_DrawAtTime(const CSprite& sprite, const SkeletonLook& look, SpritePose pose);
// With the source's custom attachments and empty slots. The source is not changed.
void SkeletonSprite_DrawInstanceCopy(const CSprite& sprite, const SkeletonRig& source,
                                     const SkeletonLook& look, const SpritePose& pose);
// Only the outlines.
void SkeletonSprite_DrawCollision(const CSprite& sprite, const SkeletonRig::Name& animation,
                                  const SpritePose& pose);

}  // namespace skl
