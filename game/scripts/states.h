// The states that players and enemies both have. Those of one family are in the family's header, and an
// object's own are at the top of its file.
#pragma once

#include "game/scripts/animation.h"

namespace game {

inline constexpr State kStand{"stand"}, kAimUp{"aim_up"}, kAimDown{"aim_down"};
inline constexpr State kWalk{"walk"}, kJump{"jump"}, kFall{"fall"};
inline constexpr State kDying{"die"};

}  // namespace game
