// The sundial stands at the end of the meadows, and again in the lagoon. Its gnomon points at the gun that
// fires next: the upper one throws a fan or a spread by turns, the lower one aims two single shots.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

enum Beat { kTurn, kVolley, kFirstShot = 4, kSecondShot };
enum Volley { kLobbedFan, kAimedSpread };

constexpr int kDeathLinks = 10;

Point upper_gun(Self self) { return muzzle(self, 15, -35); }
Point lower_gun(Self self) { return muzzle(self, 15, -21); }

// Always to the left, whichever way it faces.
Num aim_from(Point gun) { return clamp(get_near_player_dir(gun.x, gun.y), 135, 210); }

void lob_fan(Self self) {
    const Num velocity = random_range(2, 3);
    for (int i = -2; i <= 2; ++i)
        create(upper_gun(self), obj::o_blt_kyr_scatter)[init](self[image_xscale], velocity, 1.8 * i);
}

void fire_spread(Self self) {
    const Num velocity = random_range(self[bspd] - 1, self[bspd] + 1);
    const Num spacing = random_range(10, 20);
    const Fan spread{aim_from(upper_gun(self)), 3, spacing.value()};
    shoot_fan(obj::o_blt_kyr_cannon, upper_gun(self), spread, velocity);
}

void fire_single(Self self) {
    const Num velocity = random_range(self[bspd] - 1, self[bspd] + 1);
    shoot(obj::o_blt_kyr_cannon, lower_gun(self), aim_from(lower_gun(self)), velocity);
}

void explode_on_pillar(Self self) {
    explode_within({self[bbox_left] + 8, self[y] - 32}, {self[bbox_right] - 8, self[y] - 8});
}

}  // namespace

SKL_EVENT(o_enkyr06, Create_0) {
    event_inherited(self);
    self[hp] = per_player(1500);
    self[step] = kLobbedFan;
    self[bspd] = 4;
    self[boss] = 1;
    self[undmg] = 0;
    self[visible] = true;
}

SKL_STATE_METHOD(o_enkyr06, idle_start) { self[unhit] = kShotsHurt; }

SKL_STATE_METHOD(o_enkyr06, idle_update) {
    const bool has_target = instance_exists(obj::o_player);
    if (args[0] == kTurn) {
        self[step] = 1 - self[step];
    } else if (args[0] == kVolley && self[step] == kLobbedFan) {
        lob_fan(self);
    } else if (args[0] == kVolley && has_target) {
        fire_spread(self);
    } else if (is_any_of(args[0], kFirstShot, kSecondShot) && has_target) {
        fire_single(self);
    }
}

SKL_STATE_IMPLEMENT(o_enkyr06, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_pillar(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr06, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_pillar)) return;
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self);
}

SKL_STATES(o_enkyr06) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kGroundLogic,
              .image = {0, 0, 1, 2, 2, 2, 1},
              .time = {20, 30, 40, 60, 80, 90, 100},
              .start = self[idle_start],
              .update = self[idle_update]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_DEATH(o_enkyr06) { anim_switch(self, kDying); }

}  // namespace game
