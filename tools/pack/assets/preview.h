// Pictures for judging the art by eye.
#pragma once

#include "tools/pack/assets/game_assets.h"

namespace pack {

// A contact sheet for each file of sprites, and for each room a whole picture and sheets of its screens, of
// those that the assets' filter chose. Prints the names of the pictures.
void write_previews(const GameAssets& assets, const std::filesystem::path& folder);

}  // namespace pack
