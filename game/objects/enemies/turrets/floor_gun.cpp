// A floor gun under a lid: it opens when the view reaches it and fires pairs of shots to the left.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kEntryMargin = 32;
constexpr int kBarrelHeight = 7;

void shoot(Self self) {
    if (in_view(self)) fire(self, {self[x] - 16, self[y] - kBarrelHeight}, 180);
}

}  // namespace

SKL_EVENT(o_enemy17, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[mask_index] = spr::mask_opening_gun;
    self[hp] = 80;
    self[visible] = true;
    self[bspd] = 2;
}

SKL_STATE_METHOD(o_enemy17, up_update) {
    if (args[0] == 1) set_exposed(self, true);
    if (is_any_of(args[0], 2, 4)) shoot(self);
    if (args[0] == 0) anim_switch(self, kShot);
}

SKL_STATE_METHOD(o_enemy17, shot_update) {
    if (args[0] % 2 == 1) shoot(self);
}

SKL_STATES(o_enemy17) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {2}});
    anim_add(
        self, kUp,
        {.event = kGroundLogic, .image = {3, 0, 1, 0, 1}, .time = evenly(5, 10), .update = self[up_update]});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {0, 1, 0, 1},
              .time = {70, 80, 90, 100},
              .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy17) {
    if (!in_state(self, kWait) || self[x] > cam_x() + kViewWidth - kEntryMargin) return;
    wake_covered(self);
    anim_switch(self, kUp);
}

SKL_DEATH(o_enemy17) {
    blow_up(self, self[x], self[y]);
    create(self[x], self[y], obj::o_eft_gun_wreck);
    fire_dblt(self, self[x], self[y] - kBarrelHeight);
}

}  // namespace game
