// A governor hangs from a ceiling, or stands on a floor when it is placed upside down. It never aims: the two
// balls on its arms fire in turn along their diagonals.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kMiddle = 8;

enum Beat { kRightBall, kLeftBall };

}  // namespace

SKL_EVENT(o_enkyr22, Create_0) {
    event_inherited(self);
    self[hp] = 6;
    self[bspd] = 3.2;
}

SKL_STATE_METHOD(o_enkyr22, idle_update) {
    const Num up = self[image_yscale];
    if (args[0] == kRightBall) {
        fire_rifle(self, {self[x] + 13, self[y] + 15 * up}, -45 * up);
    } else if (args[0] == kLeftBall) {
        fire_rifle(self, {self[x] - 13, self[y] + 15 * up}, 180 + 45 * up);
    }
}

SKL_STATES(o_enkyr22) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(
        self, kIdle,
        {.event = kGroundLogic, .image = {1, 0, 1, 0}, .time = evenly(4, 15), .update = self[idle_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr22) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake(self);
    if (self[image_yscale] == -1) self[y] += 1;
    anim_switch(self, kIdle);
}

SKL_DEATH(o_enkyr22) { machine_death_above(self, -kMiddle * self[image_yscale]); }

}  // namespace game
