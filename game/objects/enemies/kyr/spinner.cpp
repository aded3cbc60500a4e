// A ring with one muzzle. It drifts to and fro between walls and turns as it fires, an eighth of a circle a
// shot.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var idle_update{"idle_update"};

constexpr double kDriftSpeed = 0.7;
constexpr int kShotSteps = 8;
constexpr int kExitMargin = 80;

}  // namespace

SKL_EVENT(o_enkyr12, Create_0) {
    event_inherited(self);
    self[hp] = 30;
    self[bspd] = 3;
}

SKL_STATE_IMPLEMENT(o_enkyr12, idle_update) { fire_rifle(self, {self[x], self[y]}, -45 * args[0]); }

SKL_STATES(o_enkyr12) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kAirLogic,
              .image = {3, 2, 1, 0, 3, 2, 1, 0},
              .time = evenly(8, kShotSteps),
              .update = self[idle_update]});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr12) {
    if (in_state(self, kWait)) {
        if (!wakes_up(self)) return;
        self[xspd] = self[image_xscale] * kDriftSpeed;
        return anim_switch(self, kIdle);
    }
    if (place_meeting(self, self[x] + self[xspd], self[y], obj::o_wall)) {
        self[xspd] *= -1;
    } else {
        self[x] += self[xspd];
    }
    if (is_past_edges(self, kExitMargin)) instance_destroy(self);
}

SKL_SHARED_DEATH(o_enkyr12, machine_death);

}  // namespace game
