// A petrel crosses the view in a straight line, the way the players were when it came.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kExitMargin = 64;

}  // namespace

SKL_EVENT(o_enkyr20, Create_0) {
    event_inherited(self);
    self[hp] = 40;
    self[fly_spd] = 2.8;
}

SKL_STATES(o_enkyr20) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly, {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 8)});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr20) {
    if (in_state(self, kWait)) {
        if (wakes_up(self)) anim_switch(self, kFly);
        return;
    }
    self[x] += self[image_xscale] * self[fly_spd];
    if (is_past_edge(self, self[image_xscale], kExitMargin)) instance_destroy(self);
}

SKL_SHARED_DEATH(o_enkyr20, machine_death);

}  // namespace game
