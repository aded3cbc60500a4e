// A walking pylon goes after the nearest player, drops off ledges, and fires level on its way.
#include "game/objects/enemies/kyr/machine.h"

namespace game {

SKL_EVENT(o_enkyr19, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_tall_gunner);
    self[hp] = 50;
    self[grav] = 0.3;
    self[walk_spd] = 0.5;
    self[shot_tm] = 90;
    self[bspd] = 3;
}

SKL_STATES(o_enkyr19) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {1, 2, 3, 0}, .time = evenly(4, 10)});
    anim_add(self, kFall, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr19) { stalk_player(self, 8, -26); }

SKL_AIR_LOGIC(o_enkyr19) {
    apply_gravity(self);
    if (move_y(self)) {
        anim_switch(self, kWalk);
    } else if (self[bbox_top] > room_height()) {
        instance_destroy(self);
    }
}

SKL_DEATH(o_enkyr19) { machine_death_above(self, 24); }

}  // namespace game
