// Two machines that are let into the ground and absorb shots while they are shut. The burner (o_enkyr23)
// opens to a rhythm, for a flame. The puffball (o_enkyr32) opens when somebody comes near on its level, and
// throws balls to both sides until it has emptied itself.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

const Var blt{"blt"};  // the burner's flame
const Var idle_start{"idle_start"}, idle_update{"idle_update"}, ready_update{"ready_update"},
    shot_update{"shot_update"};

constexpr int kMouthHeight = 6;

constexpr int kBallsInBurst = 15;
constexpr double kThrow = 4.2;
constexpr int kBallSpeed = 2;
constexpr int kReachAcross = 88, kReachUpright = 8;

void shut(Self self) { self[unhit] = kShotsAbsorbed; }
void open(Self self) { self[unhit] = kShotsHurt; }

// True in the step in which it comes into play.
bool wakes_shut(Self self) {
    if (!in_state(self, kWait) || !is_come(self)) return false;
    wake(self);
    shut(self);
    anim_switch(self, kIdle);
    return true;
}

bool is_disturbed(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (abs(player[x] - self[x]) <= kReachAcross && abs(player[y] - self[y]) <= kReachUpright)
            return true;
    }
    return false;
}

}  // namespace

// The burner.

SKL_EVENT(o_enkyr23, Create_0) {
    event_inherited(self);
    self[hp] = 40;
    self[blt] = noone;
}

SKL_STATE_IMPLEMENT(o_enkyr23, idle_update) {
    if (args[0] == 0) {
        shut(self);
        instance_destroy(self[blt]);
    } else {
        open(self);
        self[blt] = create(muzzle(self, 0, -kMouthHeight), obj::o_blt_kyr_hatch_flame);
    }
}

SKL_STATES(o_enkyr23) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kGroundLogic, .image = {0, 1}, .time = {60, 80}, .update = self[idle_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr23) { wakes_shut(self); }

SKL_DEATH(o_enkyr23) {
    blow_up(self, self[x], self[y]);
    fire_dblt(self, self[x], self[y] - kMouthHeight);
}

SKL_EVENT(o_enkyr23, CleanUp_0) {
    event_inherited(self);
    instance_destroy(self[blt]);
}

// The puffball.

SKL_EVENT(o_enkyr32, Create_0) {
    event_inherited(self);
    self[hp] = 40;
    self[step] = 0;
}

SKL_STATE_IMPLEMENT(o_enkyr32, idle_start) {
    shut(self);
    self[mask_index] = spr::mask_turret_rest;
}

SKL_STATE_IMPLEMENT(o_enkyr32, ready_update) {
    open(self);
    self[step] = 0;
    self[mask_index] = spr::mask_turret_fire;
    anim_switch(self, kShot);
}

SKL_STATE_IMPLEMENT(o_enkyr32, shot_update) {
    if (args[0] == 0) {
        if (self[step] >= kBallsInBurst) anim_switch(self, kIdle);
        return;
    }
    if (in_view(self)) {
        play_sound(snd::kyr_shot, kHighPriority);
        const Val ball = create(muzzle(self, 0, -3), obj::o_blt_kyr_throw);
        ball[init](self[step] % 2 == 0 ? -kThrow : kThrow);
        ball[speed] = kBallSpeed;
    }
    self[step] += 1;
}

SKL_STATES(o_enkyr32) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0}, .start = self[idle_start]});
    anim_add(self, kReady, {.event = kGroundLogic, .image = {0}, .time = {20}, .update = self[ready_update]});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {1, 2}, .time = {6, 12}, .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr32) {
    if (wakes_shut(self)) return;
    if (in_state(self, kIdle) && is_disturbed(self)) anim_switch(self, kReady);
}

SKL_DEATH(o_enkyr32) { machine_death_above(self, 7); }

}  // namespace game
