#include "game/scripts/behaviour.h"

namespace game {
namespace {

constexpr int kFastestFall = 6;

}  // namespace

bool act_time_over(Self self) {
    self[act_time] -= 1;
    return self[act_time] <= 0;
}

bool every(Self self, const Var& timer, Num period) {
    self[timer] -= 1;
    if (self[timer] > 0) return false;
    self[timer] = period;
    return true;
}

void apply_gravity(Self self) { self[yspd] = min(self[yspd] + self[grav], kFastestFall); }

void patrol(Self self) {
    self[x] += self[xspd];
    if ((self[xspd] > 0 && self[x] >= self[max_x]) || (self[xspd] < 0 && self[x] <= self[min_x])) {
        self[xspd] *= -1;
    }
}

void set_patrol_bounds(SKL_METHOD_PARAMETERS) {
    self[min_x] = args[0];
    self[max_x] = args[1];
}

void spend_shot(Self self) { event_user(self.other(), kBulletHits); }

void report_to_stage(Self self, Num event) {
    for (Self controller : with(self, obj::o_stage)) event_user(controller, event);
}

}  // namespace game
