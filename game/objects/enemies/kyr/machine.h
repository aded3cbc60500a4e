// What the machines of KYR world share.
#pragma once

#include "game/objects/enemies/enemy.h"

namespace game {

inline const Var fly_spd{"fly_spd"};  // of those that fly

// A machine whose time has come wakes and turns to the nearest player. True in that step.
bool wakes_up(Self self);

// A shot along `aim` at speed bspd, with its sound but no flash. Out of view there is none.
void fire_rifle(Self self, Point from, Num aim);

// Whether it is so far beyond the view's left (side < 0) or right edge, or beyond either.
bool is_past_edge(Self self, Num side, Num margin);
bool is_past_edges(Self self, Num margin);

// A step on the ground of a gunner with the states kWait, kWalk and kFall: it goes after the nearest player,
// and fires level from that muzzle.
void stalk_player(Self self, Num muzzle_ahead, Num muzzle_below);

// Puts a boss's part where the boss is, facing the same way.
void carry_part(Self self, const Val& its_part);

}  // namespace game
