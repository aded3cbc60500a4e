// A ledge that drops away under a player, and comes back after a while. image_xscale is its length in tiles.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

enum Phase { kAtRest, kSinking, kGone };

constexpr int kSpeed = 2;
constexpr int kGoneSteps = 100;

// Whom it passes on other ground, or takes down to some, it leaves there.
bool has_other_ground(Self player, Self ledge) {
    const Num feet = player[y], left_foot = player[x] - player[half_width],
              right_foot = player[x] + player[half_width];
    const auto ground_below =
        collision_rectangle_list(player, left_foot, feet + 1, right_foot, feet + kSpeed, obj::o_plat);
    return std::ranges::any_of(ground_below, [&](const Val& ground) {
        return ground != ledge[id] && !coll_rect(player, left_foot, feet, right_foot, feet, ground);
    });
}

void sink(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (stands_on(player, self) && !has_other_ground(player, self)) player[y] += kSpeed;
    }
    self[y] += kSpeed;
    if (self[y] <= cam_y() + kViewHeight) return;
    self[step] = kGone;
    self[act_time] = kGoneSteps;
}

void await_return(Self self) {
    if (!act_time_over(self)) return;
    self[y] = self[ystart];
    self[step] = kAtRest;
}

}  // namespace

SKL_EVENT(o_plat19, Create_0) {
    event_inherited(self);
    self[step] = kAtRest;
    self[fixed] = 0;
}

SKL_EVENT(o_plat19, Step_1) {
    if (self[step] == kAtRest) {
        for (Self player : with(self, obj::o_player)) {
            if (stands_on(player, self)) self[step] = kSinking;
        }
    } else if (self[step] == kSinking) {
        sink(self);
    } else if (self[step] == kGone) {
        await_return(self);
    }
}

SKL_EVENT(o_plat19, Draw_0) { draw_tiled(self, 0); }

}  // namespace game::props
