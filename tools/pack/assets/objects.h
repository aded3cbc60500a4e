// The object table, with the events taken from the names of the game's functions so that they cannot drift.
#pragma once

#include "tools/pack/assets/sprites.h"
#include "tools/pack/writer/objects.h"

namespace pack {

using FunctionNames = std::set<std::string>;
using ObjectRecords = std::vector<std::optional<ObjectRecord>>;

ObjectRecords build_objects(const Content& content, const SpriteSet& sprites, const FunctionNames& functions);

}  // namespace pack
