// The eggs of the brood queen's arena, for the controllers that stage her fight. A row lies on the floor and
// a row hangs from the ceiling; one of each opens at a time, and each has its turn before any has another.
#pragma once

#include "game/game.h"

namespace game {

inline const Var random_order{"random_order"};  // method: the controller gives it the body shuffle_eggs

inline constexpr int kFirstEggSteps = 240;  // for alarm 1, when the fight begins

// For an arena that begins at this x. Until they are shuffled they open from left to right.
void lay_eggs(Self self, int arena_left);
void shuffle_eggs(Self self);
// The body of Alarm 1, which it sets again.
void open_next_eggs(Self self);

}  // namespace game
