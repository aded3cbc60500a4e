#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kFirstShotSooner = 30;
constexpr int kProbeHeight = 16;  // a stalker meets only the obstacles at its feet
constexpr int kExitMargin = 64;

}  // namespace

bool wakes_up(Self self) {
    if (!is_come(self)) return false;
    wake(self);
    player_dir(self);
    return true;
}

void fire_rifle(Self self, Point from, Num aim) {
    if (!in_view(self)) return;
    play_sound(snd::kyr_shot, kHighPriority);
    create(from, obj::o_blt_kyr_aimed)[init](aim, self[bspd]);
}

bool is_past_edge(Self self, Num side, Num margin) {
    return side < 0 ? self[x] < cam_x() - margin : self[x] > cam_x() + kViewWidth + margin;
}

bool is_past_edges(Self self, Num margin) {
    return is_past_edge(self, -1, margin) || is_past_edge(self, 1, margin);
}

void stalk_player(Self self, Num muzzle_ahead, Num muzzle_below) {
    if (in_state(self, kWait)) {
        if (!wakes_up(self)) return;
        anim_switch(self, kWalk);
        self[act_time] = self[shot_tm] - kFirstShotSooner;
        return;
    }
    if (!on_land(self)) return anim_switch(self, kFall);
    if (every(self, act_time, self[shot_tm])) {
        fire_rifle(self, muzzle(self, muzzle_ahead, muzzle_below), 90 - 90 * self[image_xscale]);
    }
    player_dir(self);
    self[xspd] = self[image_xscale] * self[walk_spd];
    move_land_x(self, kProbeHeight);
    if (is_past_edge(self, self[image_xscale], kExitMargin)) instance_destroy(self);
}

void carry_part(Self self, const Val& its_part) {
    for (Self part : with(self, its_part)) {
        part[x] = self[x];
        part[y] = self[y];
        part[image_xscale] = self[image_xscale];
    }
}

}  // namespace game
