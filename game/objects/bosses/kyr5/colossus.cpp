// The colossus (o_enkyr42), which ends the scaffold's first room. It paces, and stops now and then to rain
// shots on the player's side; whoever keeps hitting it gets a ring of shots back. Its body
// (o_blt_kyr_giant_body) hurts.
#include "game/objects/bosses/boss.h"
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var body{"body"};

constexpr int kHead = 73;  // above its feet
constexpr int kHitsPerRing = 30, kRingShots = 12;
constexpr int kDeathLinks = 10;

void explode_on_giant(Self self) { explode_within(offset(self, -8, -70), offset(self, 8, -4)); }

void rain_three_ways(Self self) {
    play_sound(snd::kyr_cannon, kHighPriority);
    const Num facing = self[image_xscale];
    for (const int i : {-1, 0, 1})
        create(muzzle(self, 4, -kHead), obj::o_blt_kyr_rain)[init](facing, 270 + 26 * facing + 18 * i);
}

}  // namespace

SKL_EVENT(o_enkyr42, Create_0) {
    event_inherited(self);
    self[boss] = 1;
    self[hp] = per_player(2000);
    self[undmg] = 0;
    self[visible] = true;
    self[body] = create(offset(self), obj::o_blt_kyr_giant_body);
    self[shot_tm] = 180;
    self[walk_spd] = 1;
    self[xdir] = -1;
    self[step] = 0;
    self[bspd] = 4;
}

SKL_SHARED_METHOD(o_enkyr42, Create_0, init, set_patrol_bounds);

SKL_EVENT(o_enkyr42, Step_0) {
    event_inherited(self);
    carry_part(self, self[body]);
}

SKL_STATE_METHOD(o_enkyr42, walk_start) {
    self[act_time] = self[shot_tm];
    self[walk_spd] = random_range(1, 2);
}

SKL_STATE_METHOD(o_enkyr42, shot_update) {
    if (args[0] != 0) return rain_three_ways(self);
    self[image_xscale] = self[xdir];
    anim_switch(self, kWalk);
}

SKL_STATE_IMPLEMENT(o_enkyr42, die_start) {
    leave_picture(self[body]);
    instance_destroy(self[body]);
    set_exposed(self, false);
    self[step] = 0;
    explode_on_giant(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr42, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_giant)) return;
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self);
}

SKL_STATES(o_enkyr42) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {2}});
    anim_add(
        self, kWalk,
        {.event = kGroundLogic, .image = {3, 0, 1, 2}, .time = evenly(4, 15), .start = self[walk_start]});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {2, 2}, .time = {20, 60}, .update = self[shot_update]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr42) {
    if (!in_state(self, kWalk)) return;
    self[x] += self[image_xscale] * self[walk_spd];
    if (self[image_xscale] > 0 ? self[x] >= self[max_x] : self[x] <= self[min_x]) {
        self[image_xscale] *= -1;
        self[xdir] *= -1;
    }
    if (!act_time_over(self)) return;
    player_dir(self);
    anim_switch(self, kShot);
}

SKL_DEATH(o_enkyr42) { anim_switch(self, kDying); }

SKL_HURT(o_enkyr42) {
    self[step] += 1;
    if (self[step] < kHitsPerRing) return;
    self[step] = 0;
    const Val player = nearest_player(self);
    if (!player) return;
    play_sound(snd::kyr_shot, kHighPriority);
    const Point head = offset(self, 0, -kHead);
    const Num aim = point_direction(head.x, head.y, player[x], player[y] - 16);
    for (int i = 0; i < kRingShots; ++i) shoot(obj::o_blt_kyr_aimed, head, aim + 30 * i, self[bspd]);
}

}  // namespace game
