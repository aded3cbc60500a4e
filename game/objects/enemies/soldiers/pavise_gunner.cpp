// A shield gunner with only hide and wicker in front of him.
#include "game/objects/enemies/enemy.h"

namespace game {

SKL_EVENT(o_enemy31, Create_0) {
    event_inherited(self);
    self[hit_sfx] = snd::hit_soft;
    self[hp] = 20;
}

}  // namespace game
