#include "game/objects/enemies/flyer.h"

namespace game {
namespace {

constexpr int kAimHeight = 16;
constexpr int kEdge = 8;
constexpr int kBottomEdge = 40;

}  // namespace

Turn next_turn(Self self, Num heading, Num goal) {
    const Num most = self[dir_spd];
    const Num difference = (goal - heading) % 360;
    const Num angle = abs(difference);
    if (angle <= most || angle >= 360 - most) return {goal, true};
    return {heading + sign(difference) * (angle <= 180 ? most : -most), false};
}

Num turn_to_quarry(Self self, Num heading) {
    if (!instance_exists(self[tag])) self[tag] = nearest_player(self);
    const Val target = self[tag];
    if (!target) return heading;
    const Num goal = point_direction(self[x], self[y], target[x], target[y] - kAimHeight);
    return next_turn(self, heading, goal).heading;
}

void face_quarry(Self self) {
    if (const Val target = self[tag]) self[image_xscale] = target[x] > self[x] ? 1 : -1;
}

bool advance_hunt(Self self) {
    if (in_state(self, kLeave)) {
        if (!in_view(self)) instance_destroy(self);
        return false;
    }
    if (!act_time_over(self)) return in_state(self, kMove);
    anim_switch(self, in_state(self, kCome) ? kMove : kLeave);
    return false;
}

Num entry_direction(Self self) {
    if (self[y] < cam_y() + kEdge) return 270;
    if (self[y] > cam_y() + kViewHeight - kBottomEdge) return 90;
    if (self[x] < cam_x() + kEdge) return 0;
    if (self[x] > cam_x() + kViewWidth - kEdge) return 180;
    return 270;
}

void fly_on(Self self) {
    self[x] += lengthdir_x(self[spd], self[dir]);
    self[y] += lengthdir_y(self[spd], self[dir]);
}

}  // namespace game
