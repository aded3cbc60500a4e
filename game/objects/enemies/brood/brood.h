// What the Marrow's brood shares: the growths on its floors and ceilings, and what comes out of them.
#pragma once

#include "game/objects/enemies/enemy.h"

namespace game {

inline const Var addhp{"addhp"};  // method(amount) of the brood queen

// Within 30 degrees of straight down in the upper half of the view, and of straight up in the lower.
inline Num random_inward_direction(Self self) {
    return self[y] < cam_y() + kViewHeight / 2 ? random_range(240, 300) : random_range(120, 60);
}

}  // namespace game
