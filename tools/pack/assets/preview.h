// Pictures for judging the art by eye.
#pragma once

#include "tools/pack/assets/game_assets.h"

namespace pack {

// A contact sheet for each file of sprites, and a picture of each room, of those whose file or name contains
// `filter`. Prints the names of the pictures.
void write_previews(const GameAssets& assets, const std::filesystem::path& folder, const std::string& filter);

}  // namespace pack
