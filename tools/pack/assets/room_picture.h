// A room as the game would show it at its start, for judging by eye.
#pragma once

#include "tools/pack/assets/game_assets.h"

namespace pack {

// The part `view` of the room, with the backdrops where they lie for a camera at its corner. The colours that
// see-through ones mix are added to the palette.
Canvas room_picture(const GameAssets& assets, const DrawnRoom& room, const Box& view, Palette& palette);

// Screens that between them show all of the room's ground and all that is placed in it: from left to right,
// and each column from the bottom up.
std::vector<Box> room_screens(const GameAssets& assets, const DrawnRoom& room);

}  // namespace pack
