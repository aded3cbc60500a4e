// An animated strip of scenery, not ground. image_xscale is its length in tiles.
#include "game/objects/props/prop.h"

namespace game::props {

SKL_EVENT(o_plat12, Create_0) {
    self[depth] = 10;
    self[image_speed] = 0.2;
}

SKL_EVENT(o_plat12, Draw_0) { draw_tiled(self, self[image_index]); }

}  // namespace game::props
