// A burr does nothing at all, but lies where somebody will tread on it.
#include "game/objects/enemies/enemy.h"

namespace game {

SKL_EVENT(o_enkyr03, Create_0) {
    event_inherited(self);
    self[hp] = 30;
}

SKL_STATES(o_enkyr03) {
    for (const State state : {kWait, kIdle}) anim_add(self, state, {.event = kGroundLogic, .image = {0}});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr03) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake(self);
    anim_switch(self, kIdle);
}

SKL_DEATH(o_enkyr03) { machine_death_above(self, 2); }

}  // namespace game
