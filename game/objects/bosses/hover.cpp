#include "game/objects/bosses/hover.h"

namespace game {

void head_for_middle(Self self) { self[xdir] = cam_x() + kViewWidth / 2 > self[x] ? 1 : -1; }

void fly_across(Self self, Num velocity) {
    self[x] += self[xdir] * velocity;
    if (self[xdir] > 0 ? self[x] >= self[max_x] : self[x] <= self[min_x]) self[xdir] *= -1;
}

}  // namespace game
