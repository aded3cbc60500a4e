// Loads that nobody has secured. One hangs on a winch (o_enkyr36): it drops, is wound up, and drops at once
// when somebody is below. The other (o_enkyr38) comes down for good, and slides off to the left over every
// gap.
#include "game/objects/enemies/kyr/press.h"

namespace game {
namespace {

enum Phase { kFalling, kGoingOn };

constexpr int kWinchReach = 8;
constexpr int kWinchSpeed = 2, kSlideSpeed = 2;
constexpr int kWakingMargin = 16;
constexpr int kLostBeyondView = 64;

void hang(Self self, double gravity) {
    event_inherited(self);
    stand_proof(self);
    set_mask(self, self[sprite_index]);
    self[grav] = gravity;
}

void build_states(Self self) { add_press_states(self, kAirLogic); }

// True while it is none of the other phase's business.
bool waits_or_falls(Self self, int margin) {
    if (waits_for_view(self, margin)) return true;
    if (self[step] != kFalling) return false;
    apply_gravity(self);
    if (move_y(self)) self[step] = kGoingOn;
    return true;
}

void drop_again(Self self) {
    self[yspd] = 0;
    self[step] = kFalling;
}

}  // namespace

SKL_EVENT(o_enkyr36, Create_0) { hang(self, 0.15); }
SKL_SHARED_STATES(o_enkyr36, build_states);

SKL_AIR_LOGIC(o_enkyr36) {
    if (waits_or_falls(self, 0)) return;
    if (has_player_within(self, kWinchReach)) return drop_again(self);
    self[y] -= kWinchSpeed;
    if (self[y] > self[ystart]) return;
    self[y] = self[ystart];
    drop_again(self);
}

SKL_EVENT(o_enkyr38, Create_0) { hang(self, 0.3); }
SKL_SHARED_STATES(o_enkyr38, build_states);

SKL_AIR_LOGIC(o_enkyr38) {
    if (waits_or_falls(self, kWakingMargin)) return;
    self[x] -= kSlideSpeed;
    if (self[x] < cam_x() - kLostBeyondView) instance_destroy(self);
}

}  // namespace game
