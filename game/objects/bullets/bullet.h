// What the shots of both sides share. Players' shots descend from o_bullet_p, enemies' from o_bullet_e.
#pragma once

#include "game/game.h"

namespace game {

inline constexpr int kBombProof = 2;  // as an immunity

inline const Var age{"age"};  // steps since it was fired

// The body of an event that switches the parent's off.
inline void ignore_event(Self) {}

void leave_hit_spark(Self self);

// Turns `dir` by at most so many degrees.
void turn_towards(Self self, Num heading, Num most);

// An enemy bullet that walls, hits and the edge of the view leave alone. For SKL_FAMILY.
void define_lasting(const char* object);

// Ends the instance and puts an enemy in its place.
Val hatch(Self self, int enemy);

}  // namespace game
