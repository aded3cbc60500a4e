// A wall gun that fires three fans, each wider than the last, and then rests. Unmirrored it faces left.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr State kAim{"aim"};

const Var bdir{"bdir"};  // [step] the angle between the bullets of a fan

constexpr int kEntryMargin = 16;
constexpr int kFirstPause = 30;

}  // namespace

SKL_EVENT(o_enemy12, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[hp] = 100;
    self[bspd] = 1.6;
    self[shot_tm] = array(120, 40, 40);  // the pause before each fan
    self[bdir] = array(30, 48, 66);
    self[step] = 0;
}

SKL_STATE_METHOD(o_enemy12, appear_update) {
    self[unhit] = kShotsHurt;
    self[act_time] = kFirstPause;
    anim_switch(self, kAim);
}

SKL_STATES(o_enemy12) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kAppear,
             {.event = kGroundLogic, .image = {0, 1}, .time = {10, 20}, .update = self[appear_update]});
    anim_add(self, kAim, {.event = kGroundLogic, .image = {2, 3, 4}, .time = evenly(3, 4)});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy12) {
    if (in_state(self, kWait) && is_come(self, kEntryMargin)) {
        wake_covered(self);
        anim_switch(self, kAppear);
    } else if (in_state(self, kAim) && act_time_over(self)) {
        const Num aim = 90 + self[image_xscale] * 90;
        if (in_view(self)) fire_three_ways(self, muzzle(self, -14, -1), aim, self[bdir][self[step]]);
        start_next_pause(self);
    }
}

SKL_SHARED_DEATH(o_enemy12, machine_death);

}  // namespace game
