// A miner with a pick: a knife runner who is tougher and a little faster.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {

SKL_EVENT(o_enemy62, Create_0) {
    event_inherited(self);
    self[walk_spd] = 1.5;
    self[jump_xspd] = 1.2;
    self[hp] = 20;
}

}  // namespace game
