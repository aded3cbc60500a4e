// The head gardener walks and fires like a pylon, but is tougher and quicker.
#include "game/objects/enemies/enemy.h"

namespace game {

SKL_EVENT(o_enkyr33, Create_0) {
    event_inherited(self);
    self[hp] = 60;
    self[shot_tm] = 85;
    self[bspd] = 4;
}

}  // namespace game
