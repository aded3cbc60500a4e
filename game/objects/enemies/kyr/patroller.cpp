// A rifleman on one ball. It rolls after the nearest player and fires level.
#include "game/objects/enemies/kyr/machine.h"

namespace game {

SKL_EVENT(o_enkyr09, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_rifleman);
    self[hp] = 50;
    self[walk_spd] = 0.3;
    self[grav] = 0.3;
    self[shot_tm] = 130;
    self[bspd] = 3;
}

SKL_STATES(o_enkyr09) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {1, 0}, .time = evenly(2, 15)});
    anim_add(self, kFall, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr09) { stalk_player(self, 13, -11); }

SKL_AIR_LOGIC(o_enkyr09) {
    apply_gravity(self);
    if (move_y(self)) anim_switch(self, kWalk);
}

SKL_DEATH(o_enkyr09) { machine_death_above(self, 18); }

}  // namespace game
