// A gunner kneeling behind a shield: fires pairs of level shots to the side he was placed facing.
#include "game/objects/enemies/enemy.h"

namespace game {

SKL_EVENT(o_enemy02, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_kneel);
    self[hp] = 50;
    self[bspd] = 1.6;
}

SKL_STATE_METHOD(o_enemy02, shot_update) {
    if (args[0] % 2 == 1 && in_view(self)) fire_ahead(self, muzzle(self, 14, -13));
}

SKL_STATES(o_enemy02) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {0, 0, 0, 0},
              .time = {70, 72, 82, 84},
              .update = self[shot_update]});
    add_common_die_state(self, 1);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy02) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake(self);
    anim_switch(self, kShot);
}

SKL_COMMON_DEATH(o_enemy02, death_flight);

// Each shot jolts him down by a pixel.
SKL_EVENT(o_enemy02, Draw_0) { draw_shifted(self, 0, self[anim_index] % 2); }

}  // namespace game
