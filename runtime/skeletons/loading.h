// The three sources of skeleton sprites: the data file, and a rig's own files at once or in the background.
//
// For "dir/hero.json" those files are dir/hero.json, dir/hero.atlas, and the images that the atlas names.
#pragma once

#include "runtime/sprites/image_loads.h"
#include "runtime/sprites/sprite.h"

namespace skl {

// A block that cannot be read is reported, and leaves the sprite without a rig.
void SkeletonSprite_CreateFromChunk(CSprite& sprite, DataReader block);

// False leaves the sprite as it was.
bool SkeletonSprite_CreateFromFile(CSprite& sprite, const std::string& path);

std::shared_ptr<ArtworkLoad> SkeletonSprite_BeginAsyncLoad(const std::string& path);

}  // namespace skl
