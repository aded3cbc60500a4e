// A mole lies hidden in the grass, rises for one low shot the way it was placed, and sinks again. Only while
// it is up can it be hit and hurt.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

enum Pose { kHidden, kRising, kRisen, kFiring, kSinking };

}  // namespace

SKL_EVENT(o_enkyr02, Create_0) {
    event_inherited(self);
    self[hp] = 50;
    self[bspd] = 6;
}

SKL_STATE_METHOD(o_enkyr02, idle_update) {
    if (args[0] == kRising) {
        set_exposed(self, true);
    } else if (args[0] == kFiring && in_view(self)) {
        play_sound(snd::kyr_cannon, kNormalPriority);
        create(muzzle(self, 8, -3), obj::o_blt_kyr_arrow)[init](90 - 90 * self[image_xscale], self[bspd]);
    } else if (args[0] == kHidden) {
        set_exposed(self, false);
    }
}

SKL_STATES(o_enkyr02) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kGroundLogic,
              .image = {2, 1, 0, 0, 1},
              .time = {70, 78, 88, 96, 104},
              .update = self[idle_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr02) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake_covered(self);
    anim_switch(self, kIdle);
}

SKL_DEATH(o_enkyr02) { machine_death_above(self, 4); }

}  // namespace game
