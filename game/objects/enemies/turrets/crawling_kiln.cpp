// A kiln on tracks that spits clinker to both sides. The first hit sets it crawling, as far as its ledge
// goes.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kMiddleHeight = 32;
constexpr int kFootHeight = 4;
constexpr int kViewMargin = 16;

void rise_out_of_ground(Self self) {
    while (coll_rect(self, self[x] - self[half_width], self[y] - kFootHeight, self[x] + self[half_width] - 1,
                     self[y], obj::o_plat)) {
        self[y] -= 1;
    }
}

// With a random speed from 1 to `fastest`, and a random lift from `least_lift` to one more.
void toss(Point from, Num facing, Num fastest, Num least_lift) {
    const Val clinker = create(from, obj::o_blt_e_toss);
    const Num pace = random_range(1, fastest);
    const Num lift = random_range(least_lift, least_lift + 1);
    clinker[init](facing, pace, -lift);
}

void crawl(Self self) {
    if (!pos_land(self, self[image_xscale])) self[xspd] = 0;
    move_land_x(self, kMiddleHeight);
    x_in_cam(self, kViewMargin);
}

}  // namespace

SKL_EVENT(o_enemy63, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    set_mask(self, spr::mask_tall_thrower);
    self[hp] = 300;
    self[walk_spd] = 0.4;
    self[shot_tm] = 30;
    self[act_time] = self[shot_tm];
}

SKL_STATES(o_enemy63) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    for (const State state : {kIdle, kWalk}) {
        anim_add(self, state, {.event = kGroundLogic, .image = {0, 1}, .time = evenly(2, 6)});
    }
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy63) {
    if (in_state(self, kWait)) {
        if (!is_come(self)) return;
        wake(self);
        rise_out_of_ground(self);
        return anim_switch(self, kIdle);
    }
    if (every(self, act_time, self[shot_tm])) {
        toss(muzzle(self, 6, -50), self[image_xscale], 2.5, 2);
        toss(muzzle(self, -7, -34), -self[image_xscale], 2, 1);
    }
    if (in_state(self, kWalk)) crawl(self);
}

SKL_HURT(o_enemy63) {
    if (!in_state(self, kIdle)) return;
    self[xspd] = self[image_xscale] * self[walk_spd];
    anim_switch_keep(self, kWalk);
}

SKL_DEATH(o_enemy63) { machine_death_above(self, kMiddleHeight); }

}  // namespace game
