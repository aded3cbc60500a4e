// A sailing gun. It glides into view, sweeps its fire upwards twice, and runs off the way it came.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var come_update{"come_update"};

constexpr int kSweeps = 2, kShotsEach = 3;
constexpr int kAimingSteps = 20;
constexpr int kLowestAim = 65, kSpread = 25;  // degrees from straight down
constexpr int kRunSpeed = 3;
constexpr int kExitMargin = 16;

void sweep(Self self) {
    if (!act_time_over(self)) return;
    if (self[step] >= kSweeps * kShotsEach) {
        self[image_xscale] *= -1;
        return anim_switch(self, kGo);
    }
    const Num lift = kLowestAim + kSpread * (self[step] % kShotsEach);
    fire_rifle(self, muzzle(self, 13, -5), 270 + lift * self[image_xscale]);
    self[step] += 1;
    self[act_time] = self[shot_tm];
}

}  // namespace

SKL_EVENT(o_enkyr10, Create_0) {
    event_inherited(self);
    self[y] += 1;
    set_mask(self, spr::mask_stand);
    self[hp] = 30;
    self[shot_tm] = 8;
    self[step] = 0;
    self[bspd] = 3;
}

SKL_STATE_IMPLEMENT(o_enkyr10, come_update) {
    self[act_time] = kAimingSteps;
    anim_switch(self, kShot);
}

SKL_STATES(o_enkyr10) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}, .time = {10}, .update = self[come_update]});
    anim_add(self, kShot, {.event = kAirLogic, .image = {1, 2, 0}, .time = evenly(3, 5)});
    anim_add(self, kGo, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr10) {
    if (in_state(self, kWait)) {
        if (wakes_up(self)) anim_switch(self, kCome);
    } else if (in_state(self, kCome)) {
        self[x] += self[image_xscale];
    } else if (in_state(self, kShot)) {
        sweep(self);
    } else {
        self[x] += kRunSpeed * self[image_xscale];
        if (is_past_edges(self, kExitMargin)) instance_destroy(self);
    }
}

SKL_SHARED_DEATH(o_enkyr10, machine_death);

}  // namespace game
