// A spiked wheel: it drops, gathers speed along the ground, and starts again from rest after every fall.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

const Var acc{"acc"}, roll_spd{"roll_spd"};

constexpr State kRoll{"roll"};

constexpr int kHubHeight = 10;
constexpr int kWallReach = 4;
constexpr int kProbeHeight = 8;

void roll(Self self) {
    self[xspd] = clamp(self[xspd] + self[image_xscale] * self[acc], -self[roll_spd], self[roll_spd]);
    if (!move_land_x(self, kProbeHeight)) return;
    self[image_xscale] *= -1;
    self[xspd] *= -1;
}

}  // namespace

SKL_EVENT(o_enemy51, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[depth] = 8;
    set_mask(self, self[sprite_index]);
    self[hp] = 80;
    self[acc] = 0.01;
    self[roll_spd] = 1.4;
}

SKL_STATE_METHOD(o_enemy51, land_start) {
    self[xspd] = 0;
    if (place_meeting(self, self[x] + kWallReach, self[y], obj::o_plat)) {
        self[image_xscale] = -1;
    } else if (place_meeting(self, self[x] - kWallReach, self[y], obj::o_plat)) {
        self[image_xscale] = 1;
    }
}

SKL_STATE_METHOD(o_enemy51, land_update) { anim_switch(self, kRoll); }

SKL_STATES(o_enemy51) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFall, {.event = kAirLogic, .image = frame_range(0, 3), .time = evenly(4, 5)});
    anim_add(self, kLand,
             {.event = kGroundLogic,
              .image = {0},
              .time = {6},
              .start = self[land_start],
              .update = self[land_update]});
    anim_add(self, kRoll, {.event = kGroundLogic, .image = frame_range(0, 3), .time = evenly(4, 5)});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy51) {
    if (!on_land(self)) {
        anim_switch_keep(self, kFall);
    } else if (in_state(self, kRoll)) {
        roll(self);
    }
}

SKL_AIR_LOGIC(o_enemy51) {
    if (in_state(self, kWait)) {
        if (!is_come(self)) return;
        wake(self);
        anim_switch(self, kFall);
        return;
    }
    apply_gravity(self);
    if (move_y(self)) anim_switch(self, kLand);
    if (self[y] > cam_y() + kViewHeight) instance_destroy(self);
}

SKL_DEATH(o_enemy51) { machine_death_above(self, kHubHeight); }

}  // namespace game
