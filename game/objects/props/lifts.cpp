// Lifts set off for `tag_y` once every player is aboard, and tell the stage controller when they start and
// when they arrive. o_plat15 only rises; o_plat16 goes either way, and wants its riders near its middle.
// o_plat15a first comes down to `tag_y` by itself, and there becomes an o_plat15 that goes back up.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

enum Phase { kWaiting, kMoving, kArrived };

constexpr int kSpeed = 2;
constexpr int kNearMiddle = 16;

void create_lift(Self self) {
    event_inherited(self);
    self[step] = kWaiting;
}

void enter_phase(Self self, Phase phase) {
    self[step] = phase;
    report_to_stage(self);
}

bool all_aboard(Self self, bool near_middle) {
    for (Self player : with(self, obj::o_player)) {
        if (player[miss] || !stands_on(player, self)) return false;
        if (near_middle && abs(player[x] - self[x]) > kNearMiddle) return false;
    }
    return true;
}

void travel(Self self, int heading) {
    if (heading * (self[tag_y] - self[y]) <= kSpeed) {
        self[y] = self[tag_y];
        enter_phase(self, kArrived);
    } else {
        self[y] += heading * kSpeed;
    }
    for (Self player : with(self, obj::o_player)) player[y] = self[y] - 1;
}

void run_lift(Self self, bool two_way) {
    if (!instance_exists(obj::o_player)) return;
    if (self[step] == kWaiting) {
        if (all_aboard(self, two_way)) enter_phase(self, kMoving);
    } else if (self[step] == kMoving) {
        travel(self, two_way && self[y] <= self[tag_y] ? 1 : -1);
    }
}

}  // namespace

SKL_SHARED_EVENT(o_plat15, Create_0, create_lift);
SKL_EVENT(o_plat15, Step_1) { run_lift(self, false); }

SKL_SHARED_EVENT(o_plat16, Create_0, create_lift);
SKL_EVENT(o_plat16, Step_1) { run_lift(self, true); }

SKL_EVENT(o_plat15a, Create_0) {
    self[depth] = 10;
    self[fixed] = 0;
}

SKL_EVENT(o_plat15a, Step_0) {
    if (self[y] + kSpeed < self[tag_y]) {
        self[y] += kSpeed;
        return;
    }
    instance_destroy(self);
    create(self[x], self[tag_y], obj::rising_lift)[tag_y] = self[ystart];
}

}  // namespace game::props
