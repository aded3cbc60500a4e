// A lander hops after the nearest player on its three legs, and fires downwards at the top of each hop.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var jump_xspd{"jump_xspd"};

constexpr int kRest = 30;
constexpr int kDownwards = 20;  // degrees below the level
constexpr int kMiddle = 15;

}  // namespace

SKL_EVENT(o_enkyr35, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_hopper_rest);
    self[hp] = 50;
    self[jump_spd] = -3.5;
    self[jump_xspd] = 2.2;
    self[grav] = 0.2;
    self[bspd] = 3;
}

SKL_STATE_METHOD(o_enkyr35, stand_update) {
    self[yspd] = self[jump_spd];
    set_mask(self, spr::mask_hopper_hop);
    anim_switch(self, kJump);
}

SKL_STATES(o_enkyr35) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kStand,
             {.event = kGroundLogic, .image = {0}, .time = {kRest}, .update = self[stand_update]});
    anim_add(self, kJump, {.event = kAirLogic, .image = {1}});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr35) {
    if (in_state(self, kStand)) return player_dir(self);
    if (wakes_up(self)) anim_switch(self, kStand);
}

SKL_AIR_LOGIC(o_enkyr35) {
    if (self[yspd] < 0 && self[yspd] + self[grav] >= 0) {
        fire_rifle(self, muzzle(self, 6, -19), 270 + (90 - kDownwards) * self[image_xscale]);
    }
    apply_gravity(self);
    if (move_y(self)) return anim_switch(self, kStand);
    self[xspd] = self[jump_xspd] * self[image_xscale];
    if (move_x(self)) self[image_xscale] *= -1;
    if (self[bbox_top] > room_height()) instance_destroy(self);
}

SKL_DEATH(o_enkyr35) { machine_death_above(self, kMiddle); }

}  // namespace game
