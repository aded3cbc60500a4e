// Which pictures share texture pages, and which pages each room needs.
#pragma once

#include "tools/pack/assets/rooms.h"

namespace pack {

// The sections of the atlas. The sprites in a folder of content/stages/ share one; a room's tiles and a
// backdrop of the weapon selection have one each; all else is common, and stays loaded.
std::string section_of(const DrawnSprite& sprite);
std::string section_of(const DrawnRoom& room);

// Whether the folder of this name in content/stages/ has any sprites.
bool is_stage(const Content& content, const std::string& name);

// A group named like each room, with the pages that it needs beside the common ones, and the group
// "transient" of all pages that are not common.
std::vector<TextureGroup> texture_groups(const std::vector<DrawnRoom>& rooms, const SpriteSet& sprites,
                                         const ObjectRecords& objects, const Atlas::Packed& atlas);

}  // namespace pack
