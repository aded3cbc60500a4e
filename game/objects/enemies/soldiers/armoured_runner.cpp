// An armoured carbine runner, who aims his shots and runs to and fro across the view until he is killed.
// o_enemy07a hops higher off ledges.
#include "game/objects/enemies/soldiers/walker.h"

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

SKL_INHERIT_STATE_METHODS(o_enemy07);

SKL_STATE_METHOD(o_enemy07, shot_start) {
    self[xdir] = self[image_xscale];
    if (!in_view(self)) return;
    player_dir(self);
    fire_at_player(self, muzzle(self, 9, -20));
}

SKL_GROUND_LOGIC(o_enemy07) { walk_and_shoot(self, kLowHop, turn_back_into_view); }

SKL_GROUND_LOGIC(o_enemy07a) { walk_and_shoot(self, kHighHop, turn_back_into_view); }

}  // namespace game
