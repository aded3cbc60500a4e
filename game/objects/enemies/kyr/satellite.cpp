// A satellite rises and sinks on the spot, and at the top of each rise fires a fan at the nearest player.
// Between two rises it edges forward.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kRise = 8;
constexpr double kLift = 0.2;
constexpr int kEdge = 3;
constexpr int kSpread = 22;
constexpr int kMiddle = 26;

void fire_fan(Self self) {
    const Point dish = muzzle(self, 11, -28);
    const Val player = instance_nearest(dish.x, dish.y, obj::o_player);
    if (!player) return;
    const Num aim = get_player_dir(dish.x, dish.y, player);
    for (const int side : {-1, 0, 1})
        create(dish, obj::o_blt_kyr_aimed)[init](aim + kSpread * side, self[bspd]);
}

void bob(Self self) {
    player_dir(self);
    self[y] += self[yspd];
    if (self[y] <= self[ystart] - kRise) {
        self[yspd] *= -1;
        if (in_view(self)) fire_fan(self);
    } else if (self[y] >= self[ystart]) {
        anim_switch_keep(self, kFly);
    }
}

void edge_forward(Self self) {
    self[x] += kEdge * self[image_xscale];
    self[yspd] -= kLift;
    self[y] += self[yspd];
    if (self[y] > self[ystart]) return;
    self[y] = self[ystart];
    anim_switch_keep(self, kIdle);
}

}  // namespace

SKL_EVENT(o_enkyr37, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = 70;
    self[bspd] = 4;
}

SKL_STATE_METHOD(o_enkyr37, idle_start) {
    self[yspd] = -kLift;
    player_dir(self);
}

SKL_STATE_METHOD(o_enkyr37, fly_start) { self[yspd] = 6; }

SKL_STATES(o_enkyr37) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    const auto add = [&](State state, const Var& begin) {
        anim_add(self, state,
                 {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 10), .start = self[begin]});
    };
    add(kIdle, idle_start);
    add(kFly, fly_start);
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr37) {
    if (in_state(self, kIdle)) return bob(self);
    if (in_state(self, kFly)) return edge_forward(self);
    if (wakes_up(self)) anim_switch(self, kIdle);
}

SKL_DEATH(o_enkyr37) { machine_death_above(self, kMiddle); }

}  // namespace game
