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

// One such turn towards the chest of the player in `tag`, or of the nearest once that one is gone. Without
// any player the heading stays.
Num turn_to_quarry(Self self, Num heading);
// Faces the player in `tag`, if there is one.
void face_quarry(Self self);

// A step of the three states of a hunt: kCome and then kMove each last until act_time runs out, and kLeave
// until the flyer is out of view. True while it should be steering.
bool advance_hunt(Self self);

// Into the view, from the edge at which the flyer waits; downwards when it is at none.
Num entry_direction(Self self);

// One step of spd along dir.
void fly_on(Self self);

}  // namespace game
