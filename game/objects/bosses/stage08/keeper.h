// What the two keepers of the wellhead share. Both stand still until their stage calls `start`.
#pragma once

#include "game/objects/bosses/boss.h"

namespace game::keeper {

inline constexpr State kThrow{"throw"};
inline const Var throw_start{"throw_start"}, throw_update{"throw_update"};

// Turns about at the side of the view that it faces; true if it did.
bool turn_at_view_edge(Self self);

// A mine that hops along the floor, still to be given its speeds.
Val release_mine(Self self);

// The start and the update of kDying.
void begin_dying(Self self);
void continue_dying(Self self);

}  // namespace game::keeper
