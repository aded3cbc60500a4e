// A gunner kneeling behind a shield: fires pairs of level shots to the side he was placed facing.
#include "game/objects/enemies/enemy.h"

namespace game {

SKL_EVENT(o_enemy02, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_kneel);
    self[hp] = 50;
    self[bspd] = 1.6;
}

SKL_METHOD(o_enemy02, Other_10, shot_update) {
    if (args[0] % 2 == 1 && in_view(self)) fire_ahead(self, muzzle(self, 14, -13));
}

SKL_EVENT(o_enemy02, Other_11) {
    anim_add(self, "wait", {.event = 2, .image = {0}});
    anim_add(self, "shot",
             {.event = 2, .image = {0, 0, 0, 0}, .time = {70, 72, 82, 84}, .update = self[shot_update]});
    add_common_die_state(self, 1);
    anim_switch(self, "wait");
}

SKL_EVENT(o_enemy02, Other_12) {
    if (self[anim] != "wait" || !is_come(self)) return;
    wake(self);
    anim_switch(self, "shot");
}

SKL_COMMON_DEATH(o_enemy02, death_flight);

// Each shot jolts him down by a pixel.
SKL_EVENT(o_enemy02, Draw_0) { draw_shifted(self, 0, self[anim_index] % 2); }

}  // namespace game
