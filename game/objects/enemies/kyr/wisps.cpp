// Wisps cross the view on a wave, towards the side where the players are, and never turn back. The larger
// kind (o_enkyr27) drifts.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kBob = 10;
constexpr double kStepsPerDegree = 0.18;
constexpr int kLostBeyondView = 64;

}  // namespace

SKL_EVENT(o_enkyr31, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = 40;
    self[fly_spd] = 2.2;
    self[min_y] = self[ystart] - kBob;
    self[max_y] = self[ystart] + kBob;
    self[swing_time] = 0;
}

SKL_EVENT(o_enkyr27, Create_0) {
    event_inherited(self);
    self[fly_spd] = 0.9;
    self[hp] = 60;
}

SKL_STATES(o_enkyr31) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly, {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 10)});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr31) {
    if (in_state(self, kWait)) {
        if (!wakes_up(self)) return;
        self[xspd] = self[image_xscale] * self[fly_spd];
        return anim_switch(self, kFly);
    }
    self[y] = swing(self, self[min_y], self[max_y], 0, kStepsPerDegree);
    self[swing_time] += 1;
    self[x] += self[xspd];
    if (is_past_edge(self, self[image_xscale], kLostBeyondView)) instance_destroy(self);
}

SKL_DEATH(o_enkyr31) { machine_death_above(self, 7); }

}  // namespace game
