// A gun on a post: fires level bolts at a steady beat to the side it was placed facing, high enough to duck.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kRecoilIndex = 1;
constexpr int kMiddleHeight = 16;

}  // namespace

SKL_EVENT(o_enemy44, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_side_gun);
    self[hp] = 100;
    self[bspd] = 3.5;
}

SKL_STATE_METHOD(o_enemy44, shot_update) {
    if (args[0] != kRecoilIndex || !in_view(self)) return;
    play_sound(snd::shot_machine, kNormalPriority);
    fire(self, muzzle(self, 14, -25), 90 - 90 * self[image_xscale], obj::o_blt_e_bolt);
}

SKL_STATES(o_enemy44) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {0, 0}, .time = {70, 74}, .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy44) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake(self);
    anim_switch(self, kShot);
}

SKL_DEATH(o_enemy44) { machine_death_above(self, kMiddleHeight); }

SKL_EVENT(o_enemy44, Draw_0) { draw_shifted(self, self[anim_index] == kRecoilIndex ? -1 : 0, 0); }

}  // namespace game
