// Barriers block the way and hurt on touch until they are shot down. o_plat09 is tall and o_plat10 short;
// o_plat08 shoots up out of the floor when a player reaches `wake_at`.
#include "game/objects/props/prop.h"
#include "game/scripts/hit_flash.h"

namespace game::props {
namespace {

constexpr int kHitPoints = 160;
constexpr int kWallUnit = 8;  // the size of an unstretched wall

// The pillar's step, which is also its frame while it grows.
constexpr int kHidden = 0, kFirstSolid = 3, kGrown = 7;
constexpr int kPillarHeights[] = {16, 24, 32, 48, 64};  // from kFirstSolid on

void create_barrier(Self self) {
    self[depth] = 9;
    self[hp] = kHitPoints;
    self[red_tm] = 0;
}

// Shots pass through this wall, and so reach the barrier.
void build_wall(Self self, int above, int height) {
    self[wall] = create(self[x], self[y] - above, obj::o_wall_t);
    self[wall][image_xscale] = kTile / kWallUnit;
    self[wall][image_yscale] = height / kWallUnit;
}

void collapse(Self self, int explosions) {
    play_sound(snd::crumble, kNormalPriority);
    for (int i = 0; i < explosions; ++i) create(self[x], self[y] - 8 - 20 * i, obj::o_eft_explosion);
    instance_destroy(self);
    instance_destroy(self[wall]);
    create(self[x], self[y], obj::o_eft_barrier_wreck);
}

void take_shot(Self self, int explosions, bool flashes) {
    if (self.other()[ap] == 0) return;
    if (!survives_shot(self)) {
        collapse(self, explosions);
    } else if (flashes) {
        start_hit_flash(self);
    }
    spend_shot(self);
}

}  // namespace

SKL_EVENT(o_plat09, Create_0) {
    create_barrier(self);
    build_wall(self, 102, 104);
}

SKL_EVENT(o_plat09, Collision_o_bullet_p) { take_shot(self, 4, true); }
SKL_EVENT(o_plat09, Collision_o_player) { hurt_on_touch(self.other()); }
SKL_SHARED_EVENT(o_plat09, Draw_0, draw_self_flashing);

SKL_EVENT(o_plat10, Create_0) {
    create_barrier(self);
    build_wall(self, 70, 72);
}

SKL_EVENT(o_plat10, Collision_o_bullet_p) { take_shot(self, 3, false); }

SKL_EVENT(o_plat08, Create_0) {
    create_barrier(self);
    self[image_speed] = 0;
    self[image_index] = 1;
    self[visible] = false;
    self[step] = kHidden;
    self[wake_at] = -1;
    self[period] = 2;
    self[wall] = noone;
}

SKL_EVENT(o_plat08, Step_0) {
    if (self[step] != kHidden || !player_reached(self, self[wake_at])) return;
    self[visible] = true;
    self[step] = 1;
    self[alarm][0] = self[period];
}

SKL_EVENT(o_plat08, Alarm_0) {
    if (is_any_of(self[step], kHidden, kGrown)) return;
    self[step] += 1;
    const int growth = self[step].to_int();
    self[image_index] = growth % kGrown;
    if (growth < kGrown) self[alarm][0] = self[period];
    if (growth < kFirstSolid) return;

    const int height = kPillarHeights[growth - kFirstSolid];
    if (growth == kFirstSolid) build_wall(self, height, height);
    self[wall][y] = self[y] - height;
    self[wall][image_yscale] = height / kWallUnit;
}

SKL_EVENT(o_plat08, Collision_o_bullet_p) {
    if (self[step] == kGrown) {
        take_shot(self, 3, true);
    } else if (self[step] >= kFirstSolid && self.other()[ap] != 0) {
        spend_shot(self);
    }
}

SKL_EVENT(o_plat08, Collision_o_player) {
    if (self[step] >= kFirstSolid) hurt_on_touch(self.other());
}

SKL_SHARED_EVENT(o_plat08, Draw_0, draw_self_flashing);

}  // namespace game::props
