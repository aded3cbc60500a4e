// An armoured o_enemy06, who aims his shots and runs to and fro across the view until he is killed.
// o_enemy07a hops higher off ledges.
#include "game/objects/enemies/walker.h"

namespace game {
namespace {

void turn_back_into_view(Self self) {
    const bool leaving = self[image_xscale] > 0 ? self[x] > cam_x() + kViewWidth : self[x] < cam_x();
    if (leaving) turn_around(self);
}

}  // namespace

SKL_EVENT(o_enemy07, Create_0) {
    event_inherited(self);
    self[hp] = 140;
    self[walk_spd] = 1.5;
    self[jump_xspd] = 1;
    self[shot_tm] = 80;
    self[bspd] = 1.7;
    self[act_time] = 20;
}

SKL_SHARED_EVENT(o_enemy07, Other_10, event_inherited);

SKL_METHOD(o_enemy07, Other_10, shot_start) {
    self[xdir] = self[image_xscale];
    if (!in_view(self)) return;
    player_dir(self);
    fire_at_player(self, muzzle(self, 9, -20));
}

SKL_EVENT(o_enemy07, Other_12) { walk_and_shoot(self, kLowHop, turn_back_into_view); }

SKL_EVENT(o_enemy07a, Other_12) { walk_and_shoot(self, kHighHop, turn_back_into_view); }

}  // namespace game
