// A platform that shuttles between its place and `tx`, which its creation code must give.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

constexpr double kSpeed = 0.8;

// Each turn is exactly at the end, so that two which should meet do so for as long as the stage lasts.
void shuttle(Self self) {
    self[x] += self[xspd];
    const Num end = self[xspd] > 0 ? self[max_x] : self[min_x];
    const Num left_to_go = (end - self[x]) * sign(self[xspd]);
    if (self[xspd] == 0 || left_to_go > kSpeed / 2) return;
    self[x] = end;
    self[xspd] *= -1;
}

bool carries(Self self, Self body) {
    if (body[y] > self[y]) return false;
    const Num below = body[y] + 4;
    if (body.has(anim_event)) {
        return position_meeting(body[x] - body[half_width], below, self) ||
               position_meeting(body[x] + body[half_width], below, self);
    }
    return place_meeting(body, body[x], below, self);  // a pickup
}

}  // namespace

SKL_EVENT(o_plat03, Create_0) {
    event_inherited(self);
    self[fixed] = 0;
    self[xspd] = 0;
    self[alarm][0] = 1;  // by then tx is set
}

SKL_EVENT(o_plat03, Alarm_0) {
    self[min_x] = min(self[x], self[tx]);
    self[max_x] = max(self[x], self[tx]);
    self[xspd] = self[x] < self[tx] ? kSpeed : -kSpeed;
}

SKL_EVENT(o_plat03, Step_0) {
    shuttle(self);
    for (Self body : resting_bodies(self)) {
        if (carries(self, body)) body[x] += self[x] - self[xprevious];
    }
}

}  // namespace game::props
