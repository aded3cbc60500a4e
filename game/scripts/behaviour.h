// Small pieces of behaviour that props, enemies and bosses all use.
#pragma once

#include "game/game.h"

namespace game {

// Counts act_time down; true when it has run out.
bool act_time_over(Self self);

// Counts the timer down. When it has run out it starts again from `period`, and this is true.
bool every(Self self, const Var& timer, Num period);

// Adds grav to yspd, up to the fastest fall.
void apply_gravity(Self self);

// Moves by xspd, and turns back on reaching min_x or max_x.
void patrol(Self self);
// As the body of an `init` that takes those two.
void set_patrol_bounds(SKL_METHOD_PARAMETERS);

// In a collision with a player's shot: the shot has hit, and ends.
void spend_shot(Self self);

// Performs a user event of the stage controller. Its script moves on with each report, so their number
// matters.
void report_to_stage(Self self, Num event = kReport);

}  // namespace game
