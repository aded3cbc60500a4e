// A glass urchin that lies still, and shoots up on its spines when a player comes near.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var up_update{"up_update"};

constexpr int kReach = 56, kReachUpwards = 80;
constexpr int kMiddleHeight = 8;

}  // namespace

SKL_EVENT(o_enkyr11, Create_0) {
    event_inherited(self);
    self[hp] = 150;
}

SKL_STATE_IMPLEMENT(o_enkyr11, up_update) {
    if (args[0] == 0) anim_switch(self, kIdle);
}

SKL_STATES(o_enkyr11) {
    for (const State state : {kWait, kIdle}) anim_add(self, state, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kUp,
             {.event = kGroundLogic, .image = {1, 2, 1, 0}, .time = evenly(4, 5), .update = self[up_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr11) {
    if (in_state(self, kWait)) {
        if (!is_come(self)) return;
        wake(self);
        anim_switch(self, kIdle);
    } else if (in_state(self, kIdle)) {
        const Val player = nearest_player(self);
        if (player && abs(player[x] - self[x]) <= kReach && abs(player[y] - self[y]) < kReachUpwards)
            anim_switch(self, kUp);
    }
}

SKL_DEATH(o_enkyr11) { machine_death_above(self, kMiddleHeight); }

}  // namespace game
