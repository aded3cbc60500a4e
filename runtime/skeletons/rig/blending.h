// Writes the keys of a track's animations into a skeleton.
#pragma once

#include <span>

#include "runtime/skeletons/rig/animation_state.h"

namespace skl::rig {

// Puts all that the animation keys back to the setup pose.
void Blend_Reset(Skeleton& skeleton, const Animation& animation);

// Attachments and the draw order, which cannot fade.
void Blend_ApplySwitches(Skeleton& skeleton, const TrackEntry& entry);

// Each entry fades in over those before it. Where one keys nothing, its share goes to what the skeleton had.
void Blend_ApplyNumbers(Skeleton& skeleton, std::span<const TrackEntry> track);

}  // namespace skl::rig
