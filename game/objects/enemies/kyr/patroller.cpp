// A rifleman on one ball. It rolls after the nearest player and fires level.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kFirstShotSooner = 30;
constexpr int kStepHeight = 16;  // lower obstacles stop it
constexpr int kExitMargin = 64;
constexpr int kMiddleHeight = 18;

}  // namespace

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

SKL_GROUND_LOGIC(o_enkyr09) {
    if (in_state(self, kWait)) {
        if (!wakes_up(self)) return;
        anim_switch(self, kWalk);
        self[act_time] = self[shot_tm] - kFirstShotSooner;
        return;
    }
    if (!on_land(self)) return anim_switch(self, kFall);
    if (every(self, act_time, self[shot_tm])) {
        fire_rifle(self, muzzle(self, 13, -11), 90 - 90 * self[image_xscale]);
    }
    player_dir(self);
    self[xspd] = self[image_xscale] * self[walk_spd];
    move_land_x(self, kStepHeight);
    if (is_past_edge(self, self[image_xscale], kExitMargin)) instance_destroy(self);
}

SKL_AIR_LOGIC(o_enkyr09) {
    apply_gravity(self);
    if (move_y(self)) anim_switch(self, kWalk);
}

SKL_DEATH(o_enkyr09) { machine_death_above(self, kMiddleHeight); }

}  // namespace game
