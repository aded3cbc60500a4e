// A grenadier: stands still and throws two grenades at a time towards the nearest player.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr State kThrow{"throw"};

constexpr double kThrowForward = 1.5;
constexpr double kThrowUpward = -2;

}  // namespace

SKL_EVENT(o_enemy03, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_stand);
    self[hp] = 20;
    self[hit_sfx] = snd::hit_soft;
}

SKL_STATE_METHOD(o_enemy03, shot_update) {
    if (args[0] % 2 != 1 || !in_view(self)) return;
    create(muzzle(self, 2, -37), obj::grenade)[init](self[image_xscale], kThrowForward, kThrowUpward);
}

SKL_STATES(o_enemy03) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kThrow,
             {.event = kGroundLogic,
              .image = {0, 1, 0, 1},
              .time = {80, 90, 105, 115},
              .update = self[shot_update]});
    add_common_die_state(self, 0);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy03) {
    if (!in_state(self, kWait)) {
        if (self[anim_index] % 2 == 0) player_dir(self);
    } else if (is_come(self)) {
        wake(self);
        player_dir(self);
        anim_switch(self, kThrow);
    }
}

SKL_COMMON_DEATH(o_enemy03, death_flight);

}  // namespace game
