// What flying enemies and missiles share.
#pragma once

#include "game/objects/enemies/enemy.h"

namespace game {

inline const Var dir_spd{"dir_spd"};  // the most degrees of one turn

struct Turn {
    Num heading;  // not brought back into 0..360
    bool aligned;
};
// By dir_spd the shorter way round, or straight onto the goal when that is no further.
Turn next_turn(Self self, Num heading, Num goal);

// Into the view, from the edge at which the flyer waits; downwards when it is at none.
Num entry_direction(Self self);

// One step of spd along dir.
void fly_on(Self self);

}  // namespace game
