// A nest (o_enemy64) that stays shut until a player has come down to its level, and the hatchlings
// (o_enemy65) that it then throws out. They run along their ledge and drop off its end.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

const Var idle_tm{"idle_tm"};  // the mean rest between two hatchlings

constexpr int kAlarmHeight = 16;
constexpr int kFirstRest = 60;
constexpr int kNestMiddle = 14, kHatchlingMiddle = 10;

bool is_disturbed(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (player[y] >= self[y] - kAlarmHeight) return true;
    }
    return false;
}

}  // namespace

// The nest.

SKL_EVENT(o_enemy64, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[mask_index] = spr::mask_squat;
    self[hp] = 160;
    self[unhit] = kShotsAbsorbed;
    self[idle_tm] = 130;
}

SKL_STATE_METHOD(o_enemy64, shot_update) {
    self[act_time] = self[idle_tm] + random_range(-20, 20);
    anim_switch(self, kIdle);
}

SKL_STATES(o_enemy64) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kReady, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {1, 0}, .time = evenly(2, 8)});
    anim_add(self, kShot, {.event = kGroundLogic, .image = {2}, .time = {30}, .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy64) {
    if (in_state(self, kWait)) {
        wake_covered(self);
        self[undmg] = 0;
        view_dir(self);
        anim_switch(self, kReady);
    } else if (in_state(self, kReady) && is_disturbed(self)) {
        self[unhit] = kShotsHurt;
        self[act_time] = kFirstRest;
        anim_switch(self, kIdle);
    } else if (in_state(self, kIdle) && act_time_over(self)) {
        if (in_view(self)) create(muzzle(self, 0, -26), obj::hatchling)[init](self[image_xscale]);
        anim_switch(self, kShot);
    }
}

SKL_DEATH(o_enemy64) {
    blow_up(self, self[x], self[y] - kNestMiddle);
    fire_dblt(self, self[x], self[y] - kNestMiddle);
}

// A hatchling.

SKL_EVENT(o_enemy65, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_jumper);
    self[walk_spd] = 2;
    self[hit_sfx] = snd::hit_soft;
}

SKL_IMPLEMENT(o_enemy65, Create_0, init) {
    self[image_xscale] = args[0];
    wake(self);
    self[xspd] = self[image_xscale] * random_range(0.8, 1.6);
    self[yspd] = -3;
    anim_switch(self, kJump);
}

SKL_STATES(o_enemy65) {
    for (const State state : {kWait, kJump, kFall}) anim_add(self, state, {.event = kAirLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {1, 2, 0}, .time = evenly(3, 5)});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy65) {
    if (on_land(self)) {
        self[xspd] = self[image_xscale] * self[walk_spd];
        if (move_x(self)) self[image_xscale] *= -1;
    } else {
        self[xspd] = 0;
        anim_switch(self, kFall);
    }
}

SKL_AIR_LOGIC(o_enemy65) {
    move_x(self);
    apply_gravity(self);
    if (move_y(self)) {
        player_dir(self);
        anim_switch(self, kWalk);
    }
    if (self[bbox_top] > cam_y() + kViewHeight) instance_destroy(self);
}

SKL_DEATH(o_enemy65) {
    blow_up(self, self[x], self[y] - kHatchlingMiddle);
    fire_dblt(self, self[x], self[y] - kHatchlingMiddle);
}

}  // namespace game
