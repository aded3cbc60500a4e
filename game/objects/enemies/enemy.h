// What enemies share. Every enemy and boss descends from o_enemy, whose Create performs user event 0 (the
// methods) and then 1 (the states) before the child's own lines run. Its states perform user events 2 and 3,
// and a death is user event 4.
#pragma once

#include "game/game.h"
#include "game/scripts/hit_flash.h"

namespace game {

enum EnemyEvent { kDeclareMethods, kBuildStates, kGroundLogic, kAirLogic, kDie, kHurt };

inline const Var hit_sfx{"hit_sfx"};  // played on a hit that does not kill
inline const Var die_start{"die_start"}, die_update{"die_update"};

inline constexpr int kFastestFall = 6;

// A dormant enemy comes into play: it shows, can be hit and hurts.
void wake(Self self);

// The point so far ahead of the enemy, and so far below its origin.
Point muzzle(Self self, Num ahead, Num below);

// Counts act_time down; true when it has run out.
bool act_time_over(Self self);

// A plain bullet at speed bspd, with its muzzle flash.
void fire(Self self, Point from, Num aim);
// The same at the nearest player, if there is one.
void fire_at_player(Self self, Point from);

void apply_gravity(Self self);

// A soldier's death: he is thrown up and backwards, through walls, and ends in a burst. The state "die" has
// user event 3, and these two as its methods.
void common_death(Self self);
void common_die_start(Self self);
void common_die_update(Self self);
void death_flight(Self self);

}  // namespace game
