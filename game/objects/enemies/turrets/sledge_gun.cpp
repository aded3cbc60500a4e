// A gun on a sledge, which fires a narrow fan and then a wide one. Unflipped, it faces left.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr int kNarrowSpread = 15, kWideSpread = 25;
constexpr int kMiddleHeight = 10;

void fire_fan(Self self, double spread) {
    const Num ahead = 90 + self[image_xscale] * 90;
    shoot_fan(obj::o_blt_e_fast, muzzle(self, -9, -12), {ahead, 3, spread}, self[bspd]);
}

}  // namespace

SKL_EVENT(o_enemy82, Create_0) {
    event_inherited(self);
    self[hp] = 160;
    self[bspd] = 4;
    self[visible] = true;
}

SKL_STATE_METHOD(o_enemy82, idle_update) {
    if (args[0] == 1) fire_fan(self, kNarrowSpread);
    if (args[0] == 3) fire_fan(self, kWideSpread);
}

SKL_STATES(o_enemy82) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kGroundLogic,
              .image = {0, 1, 0, 1},
              .time = {70, 80, 100, 120},
              .update = self[idle_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy82) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake(self);
    anim_switch(self, kIdle);
}

SKL_DEATH(o_enemy82) { machine_death_above(self, kMiddleHeight); }

}  // namespace game
