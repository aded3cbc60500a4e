// How the story's bosses come into play, in their own stage and again in the boss challenge. `self` is the
// stage's controller. An arena is given by its first view.
#pragma once

#include "game/game.h"

namespace game {

Val call_carrier(Num arena_left);

// The user event that tells the stage of the sniper's death, and how long it waits before it posts another.
inline constexpr int kSniperDied = 1, kSniperPause = 500;
void post_sniper(Num arena_left);
void wake_gate(Self self);

// Out of the floor at the end of the room. It reports when it is up.
void raise_frame(Self self);

void wake_idol(Self self);
void call_carillon(Self self);
void call_mirage(Num arena_left);
Val call_emperor(Num arena_top);
void wake_keepers(Self self);  // and sets `last`
Val call_mammoth(Num arena_left);
void wake_mother_lode(Self self);
void wake_queen(Self self);  // and her eggs
void wake_pontiff(Self self);
// The seraph strafes as far as `margin` from the view's sides.
void call_seraph(Point arena, int margin);

}  // namespace game
