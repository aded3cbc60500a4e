// A hand-written rig with something of every kind in it, and an atlas for it and for the rigs of tests.
#pragma once

#include "runtime/graphics/images/bitmap.h"
#include "tools/pack/writer/sprites.h"

namespace skl::test {

// One page of 32 x 16, "parts.png". Its regions "red", "green" and "white" are plain squares of 8 pixels.
// "flag" is 12 x 8, trimmed to its right two thirds and upper half and stored turned: red on the left, and
// blue on the right.
extern const char* const kPartsAtlas;
TBitmap parts_page();

extern const char* const kPuppetRig;

// `page` is the entry that holds the atlas's page.
pack::Sprite skeleton_sprite(std::string name, std::string json, int page);

}  // namespace skl::test
