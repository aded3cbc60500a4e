// What the presses and falling blocks of KYR world share: they hurt from the start, and nothing hurts them.
#pragma once

#include "game/objects/enemies/enemy.h"

namespace game {

// After the parent's Create.
void stand_proof(Self self);

// kWait and kIdle, in one picture.
void add_press_states(Self self, CreatureEvent event);

// True while it waits for its place to come into view, and in the step in which it does.
bool waits_for_view(Self self, Num margin = 0);

// Whether any player is this near to its left or right, at whatever height.
bool has_player_within(Self self, Num reach);

// One step of a press's stroke; true when it has met ground, one-way ground included.
bool slam(Self self);

void draw_on_shaft(Self self, int link);

}  // namespace game
