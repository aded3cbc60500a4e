// Hoppers bound along the way that they faced on waking, and turn back only at walls. The second kind is
// tougher and hardly rests.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var jump_xspd{"jump_xspd"};
const Var stand_start{"stand_start"}, stand_update{"stand_update"}, jump_start{"jump_start"};

constexpr int kRest = 15, kShortRest = 5;

void build_states(Self self, int rest) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kStand,
             {.event = kGroundLogic,
              .image = {0},
              .time = {rest},
              .start = self[stand_start],
              .update = self[stand_update]});
    anim_add(self, kJump, {.event = kAirLogic, .image = {1}, .start = self[jump_start]});
    anim_switch(self, kWait);
}

}  // namespace

SKL_EVENT(o_enkyr00, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_stand);
    self[hp] = 30;
    self[jump_spd] = -3.5;
    self[jump_xspd] = 2.2;
    self[grav] = 0.3;
}

SKL_EVENT(o_enkyr05, Create_0) {
    event_inherited(self);
    self[hp] = 40;
}

SKL_STATE_IMPLEMENT(o_enkyr00, stand_start) { self[xspd] = 0; }
SKL_STATE_IMPLEMENT(o_enkyr00, stand_update) { anim_switch(self, kJump); }

SKL_STATE_IMPLEMENT(o_enkyr00, jump_start) {
    self[xspd] = self[jump_xspd] * self[image_xscale];
    self[yspd] = self[jump_spd];
}

SKL_STATES(o_enkyr00) { build_states(self, kRest); }
SKL_STATES(o_enkyr05) { build_states(self, kShortRest); }

SKL_GROUND_LOGIC(o_enkyr00) {
    if (in_state(self, kWait) && wakes_up(self)) anim_switch(self, kStand);
}

SKL_AIR_LOGIC(o_enkyr00) {
    apply_gravity(self);
    if (move_x(self)) {
        self[image_xscale] *= -1;
        self[xspd] *= -1;
    }
    if (move_y(self)) anim_switch(self, kStand);
}

SKL_DEATH(o_enkyr00) { machine_death_above(self, 16); }

}  // namespace game
