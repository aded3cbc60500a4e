// A piece of floor that sinks by `ty` pixels once it is within `wake_at` of the view's left edge.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

enum Phase { kWaiting, kSinking };

constexpr int kOutOfSight = 8;  // below the view

// With a foot on other ground the body stays behind.
bool carries(Self self, Self body) {
    const auto ground_at = [&](Num side) {
        return instance_position(body[x] + side * (body[half_width] - 1), body[y] + 4, obj::o_plat);
    };
    if (body[y] >= self[y]) return false;
    const Val own = self[id], left_foot = ground_at(-1), right_foot = ground_at(1);
    return left_foot == own ? is_any_of(right_foot, own, noone) : left_foot == noone && right_foot == own;
}

void sink(Self self) {
    for (Self body : resting_bodies(self)) {
        if (carries(self, body)) body[y] = self[y] + self[yspd] - 1;
    }
    self[y] += self[yspd];
    self[dy] += self[yspd];
    if (self[dy] < self[ty]) return;

    self[dy] = self[ty];
    self[y] = self[ystart] + self[ty];
    self[ty] = 0;
    if (self[y] >= cam_y() + kViewHeight + kOutOfSight) instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_plat02, Create_0) {
    event_inherited(self);
    self[step] = kWaiting;
    self[yspd] = 1.2;
    self[wake_at] = 248;
    self[ty] = 0;
    self[dy] = 0;
    self[fixed] = 0;
}

SKL_EVENT(o_plat02, Step_0) {
    if (self[ty] == 0) {
        self[fixed] = 1;
    } else if (self[step] == kSinking) {
        sink(self);
    } else if (self[x] <= cam_x() + self[wake_at]) {
        self[step] = kSinking;
    }
}

}  // namespace game::props
