// A tumbler gathers itself, leaps towards the nearest player, and turns over and over on the way.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

const Var jump_xspd{"jump_xspd"};
const Var stand_update{"stand_update"}, jump_update{"jump_update"};

void turn_over(Self self) { self[image_xscale] *= -1; }

}  // namespace

SKL_EVENT(o_enkyr26, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_squat);
    self[hp] = 40;
    self[jump_spd] = -3.5;
    self[jump_xspd] = 2.2;
    self[grav] = 0.2;
}

SKL_STATE_IMPLEMENT(o_enkyr26, stand_update) {
    if (args[0] != 0) return;
    turn_over(self);
    const Val quarry = nearest_player(self);
    self[xdir] = quarry && quarry[x] > self[x] ? 1 : -1;
    self[yspd] = self[jump_spd];
    set_mask(self, spr::mask_stand);
    anim_switch(self, kJump);
}

SKL_STATE_IMPLEMENT(o_enkyr26, jump_update) {
    if (args[0] == 0) turn_over(self);
}

SKL_STATES(o_enkyr26) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(
        self, kStand,
        {.event = kGroundLogic, .image = {0, 1, 0, 1}, .time = evenly(4, 10), .update = self[stand_update]});
    anim_add(self, kJump,
             {.event = kAirLogic, .image = {2, 3}, .time = evenly(2, 10), .update = self[jump_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr26) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake(self);
    anim_switch(self, kStand);
}

SKL_AIR_LOGIC(o_enkyr26) {
    apply_gravity(self);
    self[xspd] = self[xdir] * self[jump_xspd];
    if (move_x(self)) self[xdir] *= -1;
    if (!move_y(self)) return;
    set_mask(self, spr::mask_squat);
    anim_switch(self, kStand);
}

SKL_DEATH(o_enkyr26) { machine_death_above(self, 16); }

}  // namespace game
