// A sniper behind cover, who comes up for one shot slightly downwards and can be hit only then. Touching him
// never hurts.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

enum Phase { kRising, kRisen, kSinking };

constexpr int kEntryMargin = 32;
constexpr int kAngleFromVertical = 80;

}  // namespace

SKL_EVENT(o_enemy18, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[hit_sfx] = snd::hit_soft;
    set_mask(self, spr::mask_cover);
    self[bspd] = 1.6;
}

SKL_STATE_METHOD(o_enemy18, shot_update) {
    if (args[0] == kRisen) {
        self[unhit] = kShotsHurt;
        if (in_view(self)) fire(self, muzzle(self, 9, -6), 270 + self[image_xscale] * kAngleFromVertical);
    } else if (args[0] == kSinking) {
        self[unhit] = kShotsPass;
    } else {
        anim_switch(self, kHide);
    }
}

SKL_STATE_METHOD(o_enemy18, hide_update) { anim_switch(self, kShot); }

SKL_STATES(o_enemy18) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {1, 0, 1}, .time = {10, 40, 50}, .update = self[shot_update]});
    anim_add(self, kHide, {.event = kGroundLogic, .image = {2}, .time = {90}, .update = self[hide_update]});
    add_common_die_state(self, 3);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy18) {
    if (in_state(self, kHide)) {
        player_dir(self);
    } else if (in_state(self, kWait) && is_come(self, kEntryMargin)) {
        wake_covered(self);
        player_dir(self);
        anim_switch(self, kShot);
    }
}

SKL_COMMON_DEATH(o_enemy18, death_flight);

}  // namespace game
