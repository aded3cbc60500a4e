// The terrain. o_plat is one-way ground and the parent of all that can be stood on; o_wall also blocks from
// the sides and from below, and o_wall_t is a wall that bullets fly through.
#include "game/game.h"

namespace game {

SKL_EVENT(o_plat, Create_0) {
    self[depth] = 10;
    self[fixed] = 1;
}

SKL_EVENT(o_wall, Create_0) {
    event_inherited(self);
    self[pass] = 0;
}

SKL_EVENT(o_wall_t, Create_0) {
    event_inherited(self);
    self[pass] = 1;
}

}  // namespace game
