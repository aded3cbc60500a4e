// A block that hangs until the first player comes near, and then drops. It is an enemy bullet that nothing
// can remove.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

enum Phase { kHanging, kFalling };

constexpr int kTriggerDistance = 32;

bool is_triggered(Self self) {
    return in_view(self) && instance_exists(obj::o_player) &&
           abs(first(obj::o_player)[x] - self[x]) <= kTriggerDistance;
}

void settle(Self self) {
    const Num lowest = self[y] + self[yspd];
    self[y] = floor(self[y]);
    while (self[y] < lowest && !place_meeting(self, self[x], self[y] + 1, obj::o_plat)) self[y] += 1;
    create(self[x], self[y], obj::o_eft_landed_block);
    instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_plat17, Create_0) {
    event_inherited(self);
    set_mask(self, self[sprite_index]);
    self[depth] = 10;
    self[immunity] = 2;
    self[step] = kHanging;
    self[grav] = 0.4;
    self[yspd] = 0;
}

SKL_EVENT(o_plat17, Step_0) {
    if (self[step] == kHanging) {
        if (is_triggered(self)) self[step] = kFalling;
        return;
    }
    apply_gravity(self);
    if (place_meeting(self, self[x], self[y] + self[yspd], obj::o_plat)) {
        settle(self);
    } else {
        self[y] += self[yspd];
    }
}

// Unlike other bullets it outlasts hitting a player and leaving the view.
SKL_USER_EVENT(o_plat17, kBulletHits) {}
SKL_EVENT(o_plat17, Other_40) {}

}  // namespace game::props
