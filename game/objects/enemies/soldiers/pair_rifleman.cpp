// A stationary shooter: faces the nearest player, picks one of three stances and fires aimed pairs.
#include "game/objects/enemies/soldiers/rifleman.h"

namespace game {
namespace {

State stance_against(Self self, Self player) {
    if (abs(player[x] - self[x]) > 2 * abs(player[y] - self[y])) return kStand;
    return self[y] > player[y] ? kAimUp : kAimDown;
}

}  // namespace

SKL_AT_START(define_rifleman("o_enemy01"));

SKL_EVENT(o_enemy01, Create_0) {
    event_inherited(self);
    self[hit_sfx] = snd::hit_soft;
    set_mask(self, spr::mask_stand);
    self[step] = 0;
    self[bspd] = 1.5;
    self[shot_tm] = array(100, 10);  // the pauses after the second and after the first shot of a pair
}

SKL_STATE_IMPLEMENT(o_enemy01, shot_start) {
    if (in_view(self)) fire_at_player(self, muzzle(self, 7, -20));
}

// A steep shot goes no further round than straight down or straight up.
SKL_STATE_IMPLEMENT(o_enemy01, shot_down_start) {
    const bool rightwards = self[image_xscale] > 0;
    fire_within(self, muzzle(self, 6, -14), rightwards ? 270 : 0, rightwards ? 360 : 270);
}

SKL_STATE_IMPLEMENT(o_enemy01, shot_up_start) {
    const bool rightwards = self[image_xscale] > 0;
    fire_within(self, muzzle(self, 7, -30), rightwards ? 0 : 90, rightwards ? 90 : 360);
}

SKL_GROUND_LOGIC(o_enemy01) { rifleman_logic(self, self[shot_tm][0] / 2, stance_against); }

}  // namespace game
