// A wind-up soldier. He marches until his spring runs down, the ledge ends or a player is right below him,
// and then hops down through the floor that he stands on.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {
namespace {

const Var walk_tm{"walk_tm"}, walk_time{"walk_time"};  // the steps of one march, and those left

constexpr int kDropReach = 8;
// By the time he falls this fast he has sunk into the floor that he left, and it no longer holds him.
constexpr int kLandingSpeed = 2;

bool player_below(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (player[y] > self[y] && abs(player[x] - self[x]) <= kDropReach) return true;
    }
    return false;
}

void march(Self self) {
    self[walk_time] -= 1;
    if (self[walk_time] <= 0 || !on_land(self) || !pos_land(self, self[image_xscale]) || player_below(self)) {
        anim_switch(self, kJump);
    } else {
        walk_turning_at_walls(self);
    }
}

Val ground_within(Self self, Num reach) {
    return coll_rect(self, self[x] - self[half_width], self[y], self[x] + self[half_width] - 1,
                     self[y] + reach, obj::o_plat);
}

bool touch_down(Self self) {
    if (self[yspd] <= kLandingSpeed) return false;
    const Val ground = ground_within(self, self[yspd]);
    if (!ground || self[y] >= ground[y]) return false;
    self[y] = floor(self[y]);
    while (!ground_within(self, 1)) self[y] += 1;
    self[yspd] = 0;
    return true;
}

void air_logic(Self self) {
    death_flight(self);
    if (in_state(self, kDying)) return;
    move_x(self);
    apply_gravity(self);  // a second time: he drops twice as fast as he dies
    if (touch_down(self)) return anim_switch(self, kLand);
    self[y] += self[yspd];
    if (self[y] > room_height()) instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_enemy32, Create_0) {
    event_inherited(self);
    self[hit_sfx] = snd::hit_soft;
    set_mask(self, spr::mask_stand);
    self[walk_spd] = 1.4;
    self[jump_spd] = kLowHop;
    self[jump_xspd] = 1;
    self[grav] = 0.1;
    self[walk_tm] = 300;
}

SKL_STATE_METHOD(o_enemy32, walk_start) { self[walk_time] = self[walk_tm]; }

SKL_STATE_IMPLEMENT(o_enemy32, jump_start) { set_mask(self, spr::mask_short); }

SKL_STATE_METHOD(o_enemy32, jump_update) {
    common_jump_start(self);
    self[yspd] = self[jump_spd];
    anim_switch(self, kJump2);
}

SKL_STATE_METHOD(o_enemy32, land_update) {
    player_dir(self);
    set_mask(self, spr::mask_stand);
    anim_switch(self, kWalk);
}

SKL_STATES(o_enemy32) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk,
             {.event = kGroundLogic,
              .image = {0, 1, 2, 3, 1, 4},
              .time = evenly(6, 7),
              .start = self[walk_start]});
    anim_add(self, kJump,
             {.event = kGroundLogic,
              .image = {5},
              .time = {20},
              .start = self[jump_start],
              .update = self[jump_update]});
    anim_add(self, kJump2, {.event = kAirLogic, .image = {6}});
    anim_add(self, kLand, {.event = kGroundLogic, .image = {5}, .time = {10}, .update = self[land_update]});
    add_common_die_state(self, 6);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy32) {
    if (in_state(self, kWalk)) {
        march(self);
    } else if (in_state(self, kWait) && is_come(self)) {
        wake(self);
        view_dir(self);
        anim_switch(self, on_land(self) ? kWalk : kJump);
    }
}

SKL_COMMON_DEATH(o_enemy32, air_logic);

}  // namespace game
