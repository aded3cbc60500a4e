// The figures of a striking clock. They come out of a door and walk level towards the middle of the view,
// ground or no ground, until they are over a player. There o_enemy39 fires down three times and walks on to
// another door, and o_enemy40 dives.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kStopReach = 16;
constexpr int kDoorDistance = 224;
constexpr int kChestHeight = 16;
constexpr int kFirstDivingFrame = 5;

void set_up_jack(Self self, Num pace) {
    event_inherited(self);
    self[hit_sfx] = snd::hit_soft;
    self[mask_index] = spr::mask_squat;
    self[walk_spd] = pace;
    self[act_time] = 120;  // he stops then at the latest
}

void add_walking_states(Self self) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kAirLogic, .image = {0, 1, 2}, .time = evenly(3, 5)});
}

void come_out(Self self) {
    wake(self);
    view_dir(self);
    anim_switch(self, kWalk);
}

bool over_player(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (abs(player[x] - self[x]) <= kStopReach) return true;
    }
    return false;
}

void walk_on(Self self) { self[x] += self[image_xscale] * self[walk_spd]; }

void burst(Self self) {
    create(self[x], self[y] - kChestHeight, obj::o_eft_burst);
    instance_destroy(self);
    fire_dblt(self, self[x], self[y] - kChestHeight);
}

void walk_to_shoot(Self self) {
    if (self[act_time] > 0) {
        if (act_time_over(self) || over_player(self)) return anim_switch(self, kShot);
    } else if (self[image_xscale] * (self[x] - self[tx]) >= 0) {
        instance_destroy(self);
    }
    walk_on(self);
}

void walk_to_dive(Self self) {
    if (self[act_time] > 0) {
        if (act_time_over(self)) return anim_switch(self, kJump);
        if (over_player(self)) anim_switch(self, kJump);
    }
    walk_on(self);
}

void dive(Self self) {
    apply_gravity(self);
    self[y] += self[yspd];
    self[x] += self[image_xscale];
    if (self[y] >= cam_y() + kViewHeight) instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_enemy39, Create_0) {
    set_up_jack(self, 1);
    self[bspd] = 1.6;
}

SKL_STATE_METHOD(o_enemy39, shot_update) {
    if (args[0] == 0) {
        self[act_time] = 0;
        anim_switch(self, kWalk);
    } else if (args[0] % 2 == 1) {
        const Point from = muzzle(self, 0, -4);
        if (const auto aim = aim_at_player(self, from))
            create(from, obj::o_blt_e_aimed)[init](clamp(*aim, 225, 315), self[bspd]);
    }
}

SKL_STATES(o_enemy39) {
    add_walking_states(self);
    anim_add(self, kShot,
             {.event = kAirLogic,
              .image = {3, 4, 4, 4, 4, 4, 4},
              .time = {10, 15, 40, 45, 70, 75, 90},
              .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy39) {
    if (in_state(self, kWait)) {
        come_out(self);
        self[tx] = self[x] + self[image_xscale] * kDoorDistance;
    } else if (in_state(self, kWalk)) {
        walk_to_shoot(self);
    }
}

SKL_SHARED_DEATH(o_enemy39, burst);

SKL_EVENT(o_enemy40, Create_0) { set_up_jack(self, 1.2); }

// At the first change of frame already.
SKL_STATE_METHOD(o_enemy40, jump_update) {
    self[yspd] = -2;
    anim_switch(self, kJump2);
}

SKL_STATES(o_enemy40) {
    add_walking_states(self);
    anim_add(self, kJump,
             {.event = kAirLogic, .image = {3, 4, 5}, .time = {10, 20, 25}, .update = self[jump_update]});
    anim_add(self, kJump2, {.event = kAirLogic, .image = {6}});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy40) {
    if (in_state(self, kWait)) {
        come_out(self);
    } else if (in_state(self, kWalk)) {
        walk_to_dive(self);
    } else if (in_state(self, kJump2)) {
        dive(self);
    }
}

SKL_SHARED_DEATH(o_enemy40, burst);

SKL_EVENT(o_enemy40, Draw_0) { draw_shifted(self, self[image_index] >= kFirstDivingFrame ? -2 : 0, 0); }

}  // namespace game
