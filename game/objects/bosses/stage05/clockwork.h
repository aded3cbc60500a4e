// What the clock tower's bosses and arena parts share.
#pragma once

#include "game/objects/bosses/boss.h"

namespace game {

// Methods of the carillon's bells. They also have `shot`.
inline const Var ready{"ready"};        // the fight begins
inline const Var sync_pos{"sync_pos"};  // (the carillon's x)

inline const Var came_at{"came_at"};  // the time at which it was created

// The start of Create: it shows, exactly where it was put, behind the ordinary enemies.
void set_up_clockwork(Self self, Num hit_points);

// How far it has come out of the clock, from 0 to 1. Only its picture takes that time: it fights from the
// first step.
Num share_out(Self self);
// The further out, the lighter.
void draw_coming_out(Self self, Num xscale, Num yscale);

// A fan around the direction of the nearest player, if there is one.
void shoot_fan_at_player(Self self, int bullet, int bullets, double spacing);

void fell_woken_gargoyles(Self self);

// The whole of kDie for a part that the stage controller counts.
void reported_death(Self self);

}  // namespace game
