// A winged sword that hatches from the seraph's seeds. It rises on an arc, and from the top drops straight.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kFastestDrop = 4;

}  // namespace

SKL_EVENT(o_enemy86, Create_0) {
    event_inherited(self);
    wake(self);
    self[hp] = 60;
    self[grav] = 0.1;
}

SKL_IMPLEMENT(o_enemy86, Create_0, init) {
    self[xspd] = args[0];
    self[yspd] = args[1];
}

SKL_STATES(o_enemy86) {
    for (const State state : {kFly, kFall})
        anim_add(self, state, {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 4)});
    anim_switch(self, kFly);
}

SKL_AIR_LOGIC(o_enemy86) {
    self[yspd] = min(self[yspd] + self[grav], kFastestDrop);
    self[y] += self[yspd];
    if (in_state(self, kFly)) {
        self[x] += self[xspd];
        if (self[yspd] >= 0) anim_switch_keep(self, kFall);
    } else if (!in_view(self)) {
        instance_destroy(self);
    }
}

SKL_SHARED_DEATH(o_enemy86, machine_death);

}  // namespace game
