// A loose block. A shot brings it down, and its neighbours follow one after another. It is an enemy bullet,
// so it hurts whoever it falls on; until then a wall of its own makes it solid.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

enum Phase { kIntact, kLoose, kFalling };
enum UserEvent { kStartFalling, kExplode };

constexpr int kLooseSteps = 15;

}  // namespace

SKL_EVENT(o_plat04, Create_0) {
    event_inherited(self);
    self[immunity] = 2;
    self[miss] = true;
    self[depth] = 7;
    self[hp] = 30;
    self[step] = kIntact;
    self[grav] = 0.2;
    self[yspd] = 0;
    self[wall] = create(self[x], self[y], obj::o_wall);
    self[wall][image_xscale] = 2;
}

SKL_IMPLEMENT(o_plat04, Create_0, init) {
    if (self[step] != kIntact) return;
    self[step] = kLoose;
    self[alarm][0] = kLooseSteps;
}

SKL_EVENT(o_plat04, Alarm_0) { event_user(self, kStartFalling); }

SKL_EVENT(o_plat04, Step_0) {
    if (self[step] != kFalling) return;
    self[y] += self[yspd];
    apply_gravity(self);
    if (place_meeting(self, self[x], self[y], obj::o_plat)) event_user(self, kExplode);
}

SKL_EVENT(o_plat04, Collision_o_bullet_p) {
    if (!in_view(self) || self.other()[ap] == 0) return;
    if (self[step] == kIntact) {
        event_user(self, kStartFalling);
    } else if (self[step] == kFalling && !survives_shot(self)) {
        event_user(self, kExplode);
    }
    spend_shot(self);
}

SKL_USER_EVENT(o_plat04, kStartFalling) {
    self[step] = kFalling;
    self[immunity] = 0;
    self[miss] = false;
    instance_destroy(self[wall]);
    for (const int offset : {-kTile, kTile}) {
        if (const Val next = instance_place(self, self[x] + offset, self[y], obj::loose_block)) next[init]();
    }
}

SKL_USER_EVENT(o_plat04, kExplode) {
    create(self[x] + kTile / 2, self[y] + kTile / 2, obj::o_eft_explosion);
    play_sound(snd::explosion, kNormalPriority);
    instance_destroy(self);
    instance_destroy(self[wall]);
}

// Unlike other bullets it outlasts walls and leaving the view.
SKL_EVENT(o_plat04, Collision_o_wall) {}
SKL_EVENT(o_plat04, Other_40) {}

}  // namespace game::props
