// A walking pylon goes after the nearest player, drops off ledges, and fires level on its way.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kFirstShotSooner = 30;
constexpr int kStepHeight = 16;  // lower obstacles stop it
constexpr int kExitMargin = 64;
constexpr int kMiddleHeight = 24;

}  // namespace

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

SKL_GROUND_LOGIC(o_enkyr19) {
    if (in_state(self, kWait)) {
        if (!wakes_up(self)) return;
        anim_switch(self, kWalk);
        self[act_time] = self[shot_tm] - kFirstShotSooner;
        return;
    }
    if (!on_land(self)) return anim_switch(self, kFall);
    if (every(self, act_time, self[shot_tm])) {
        fire_rifle(self, muzzle(self, 8, -26), 90 - 90 * self[image_xscale]);
    }
    player_dir(self);
    self[xspd] = self[image_xscale] * self[walk_spd];
    move_land_x(self, kStepHeight);
    if (is_past_edge(self, self[image_xscale], kExitMargin)) instance_destroy(self);
}

SKL_AIR_LOGIC(o_enkyr19) {
    apply_gravity(self);
    if (move_y(self)) {
        anim_switch(self, kWalk);
    } else if (self[bbox_top] > room_height()) {
        instance_destroy(self);
    }
}

SKL_DEATH(o_enkyr19) { machine_death_above(self, kMiddleHeight); }

}  // namespace game
