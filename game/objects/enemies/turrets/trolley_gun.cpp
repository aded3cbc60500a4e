// A gun that runs to and fro on an overhead rail and sprays the floor. `init` gives it the rail's ends.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

// Unlike patrol(), it turns on the left only once it is past the end.
void run_along_rail(Self self) {
    self[x] += self[xspd];
    if (self[xspd] > 0 ? self[x] >= self[max_x] : self[x] < self[min_x]) self[xspd] *= -1;
}

}  // namespace

SKL_EVENT(o_enemy35, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[depth] = 9;
    self[hp] = 60;
    self[shot_tm] = 40;
    self[xspd] = 1.4;
    self[bspd] = 1.5;
}

SKL_SHARED_METHOD(o_enemy35, Create_0, init, set_patrol_bounds);

SKL_STATES(o_enemy35) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy35) {
    if (in_state(self, kShot)) {
        if (every(self, act_time, self[shot_tm])) fire_three_ways(self, muzzle(self, 0, 10), 270, 45);
        run_along_rail(self);
    } else if (is_come(self)) {
        wake(self);
        self[act_time] = self[shot_tm];
        anim_switch(self, kShot);
    }
}

SKL_SHARED_DEATH(o_enemy35, machine_death);

}  // namespace game
