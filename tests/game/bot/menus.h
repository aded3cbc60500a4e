// The way from the logo into a stage, from stage to stage, and from the ending back to the title.
#pragma once

#include "game/objects/screens/weapon_grid.h"
#include "tests/game/bot/hands.h"

namespace game::bot {

// What the bot picks in the menus.
struct Choices {
    Mode mode = kStory;
    int stage = 1;  // counted from 1
    int players = 1;
    int character = 0;  // the first player's; the second takes the next
    // Unless a gun is asked for, each stage and each player has another column of the grid, from this one on.
    int first_column = 0;
    std::optional<GridCell> gun{};
};

// Nothing during play.
std::optional<Keys> work_menus(const Choices& choices, const Keys& keys_before);

}  // namespace game::bot
