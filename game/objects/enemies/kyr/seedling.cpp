// A seedling, which the samara drops. It stands for two aimed shots, leaps towards the nearest player, and
// fires once more at the top of the leap.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr int kStandsPerLeap = 3;

void fire_pellet(Self self) {
    const Point nozzle = muzzle(self, 15, -8);
    if (const auto aim = aim_at_player(self, nozzle)) shoot(obj::o_blt_kyr_pellet, nozzle, *aim, self[bspd]);
}

}  // namespace

SKL_EVENT(o_enkyr08, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_minion);
    wake(self);
    self[hp] = per_player(150);
    self[grav] = 0.3;
    self[step] = 0;
    self[bspd] = 2.5;
}

SKL_STATE_METHOD(o_enkyr08, fall_start) {
    self[image_xscale] = -1;
    self[xspd] = 1;
}

SKL_STATE_METHOD(o_enkyr08, stand_start) {
    self[xspd] = 0;
    self[yspd] = 0;
    self[step] = 0;
}

SKL_STATE_METHOD(o_enkyr08, stand_update) {
    if (args[0] != 0) return;
    player_dir(self);
    self[step] += 1;
    if (self[step] < kStandsPerLeap) {
        fire_pellet(self);
    } else {
        anim_switch(self, kJump);
    }
}

SKL_STATE_METHOD(o_enkyr08, jump_start) {
    self[xspd] = self[image_xscale] * 1.6;
    self[yspd] = -random_range(7, 9);
}

SKL_STATES(o_enkyr08) {
    anim_add(self, kFall, {.event = kAirLogic, .image = {0}, .start = self[fall_start]});
    anim_add(self, kStand,
             {.event = kAirLogic,
              .image = {1, 2, 3, 2},
              .time = evenly(4, 12),
              .start = self[stand_start],
              .update = self[stand_update]});
    anim_add(self, kJump, {.event = kAirLogic, .image = {4}, .start = self[jump_start]});
    anim_switch(self, kFall);
}

SKL_AIR_LOGIC(o_enkyr08) {
    const bool rose = self[yspd] < 0;
    apply_gravity(self);
    if (in_state(self, kJump) && rose && self[yspd] >= 0) fire_pellet(self);
    if (move_y(self)) {
        anim_switch(self, kStand);
    } else if (move_x(self)) {
        self[image_xscale] *= -1;
        self[xspd] *= -1;
    }
}

SKL_DEATH(o_enkyr08) { machine_death_above(self, 10); }

}  // namespace game
