// The walking prism (o_enkyr15). It strides from bound to bound and breaks its light into fans of seven. Each
// third of its hit points that it loses makes it faster. The frame that it walks in hurts, and cannot be
// hurt.
#include "game/objects/bosses/boss.h"
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var body{"body"};  // its frame
const Var walk_start{"walk_start"};

constexpr double kSlowestThrow = 0.6, kThrowSpacing = 1.3;
constexpr int kDeathLinks = 10;

void break_light(Self self) {
    play_sound(snd::kyr_shot, kHighPriority);
    for (int i = -3; i <= 3; ++i) {
        create(muzzle(self, 6, -58),
               obj::o_blt_kyr_throw)[init](self[image_xscale] * (kSlowestThrow + kThrowSpacing * i));
    }
}

void explode_on_glass(Self self) { explode_within(offset(self, -14, -60), offset(self, 14, -4)); }

}  // namespace

SKL_EVENT(o_enkyr15, Create_0) {
    event_inherited(self);
    self[hp] = per_player(1800);
    self[boss] = 1;
    self[undmg] = 0;
    self[visible] = true;
    self[body] = create(self[x], self[y], obj::o_blt_kyr_walker_body);
    self[shot_tm] = 150;
    self[walk_spd] = 0.6;
    begin_phases(self, per_player(600));
}

SKL_SHARED_METHOD(o_enkyr15, Create_0, init, set_patrol_bounds);

SKL_IMPLEMENT(o_enkyr15, Create_0, checkhp) {
    if (!phase_completed(self)) return;
    self[walk_spd] += 0.2;
    self[shot_tm] -= 30;
}

SKL_STATE_IMPLEMENT(o_enkyr15, walk_start) {
    self[unhit] = kShotsHurt;
    self[act_time] = self[shot_tm];
}

SKL_STATE_IMPLEMENT(o_enkyr15, die_start) {
    leave_picture(self[body]);
    instance_destroy(self[body]);
    set_exposed(self, false);
    self[step] = 0;
    explode_on_glass(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr15, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_glass)) return;
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self);
}

SKL_STATES(o_enkyr15) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(
        self, kWalk,
        {.event = kGroundLogic, .image = {0, 1, 2, 3}, .time = evenly(4, 20), .start = self[walk_start]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_EVENT(o_enkyr15, Step_0) {
    event_inherited(self);
    carry_part(self, self[body]);
}

SKL_GROUND_LOGIC(o_enkyr15) {
    if (!in_state(self, kWalk)) return;
    self[xspd] = self[image_xscale] * self[walk_spd];
    patrol(self);
    self[image_xscale] = sign(self[xspd]);
    if (every(self, act_time, self[shot_tm])) break_light(self);
}

SKL_DEATH(o_enkyr15) { anim_switch(self, kDying); }

SKL_HURT(o_enkyr15) { self[checkhp](); }

}  // namespace game
