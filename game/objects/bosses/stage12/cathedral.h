// What the cathedral's bosses and its stage share.
#pragma once

#include "game/objects/bosses/boss.h"

namespace game {

// The start of Create: it shows, exactly where it was put, at this depth.
void set_up_relic(Self self, int at_depth);

// Where the explosions of a death lie, from the boss's origin.
struct Blasts {
    Point top_left, bottom_right;
};
// The start and the update of kDying. After the last explosion the boss is gone, and reports.
void begin_collapse(Self self, const Blasts& blasts);
void continue_collapse(Self self, const Blasts& blasts, const Fall& fall);

// A cherub that blinks into being.
void summon_cherub(Point at);

}  // namespace game
