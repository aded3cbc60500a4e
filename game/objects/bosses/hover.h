// For bosses that fly from side to side, along xdir.
#pragma once

#include "game/game.h"

namespace game {

// Turns towards the middle of the view.
void head_for_middle(Self self);

// Moves on, and turns back on reaching min_x or max_x.
void fly_across(Self self, Num velocity);

}  // namespace game
