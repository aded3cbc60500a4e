// The lantern that ends the caves (o_enkyr39). It drifts after the nearest player and fires level fans. Once
// it is broken, its head (o_enkyr39a) takes off and fights on.
#include "game/objects/bosses/boss.h"
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var body{"body"};  // its harmful part
const Var head{"head"};
const Var fly_start{"fly_start"}, fly_update{"fly_update"};

constexpr int kNeckAhead = 3, kNeckHeight = 23;
constexpr int kDeathLinks = 10;

// One step towards the point so far above the nearest player's feet, to within the same distance of it. Gives
// the direction to that point, if there is a player.
std::optional<Num> drift_after_player(Self self, int height) {
    const Val quarry = nearest_player(self);
    if (!quarry) return std::nullopt;
    const Num to_x = quarry[x], to_y = quarry[y] - height;
    self[image_xscale] = to_x > self[x] ? 1 : -1;
    const Num heading = point_direction(self[x], self[y], to_x, to_y);
    if (point_distance(self[x], self[y], to_x, to_y) > height) {
        self[x] += lengthdir_x(self[fly_spd], heading);
        self[y] += lengthdir_y(self[fly_spd], heading);
    }
    return heading;
}

}  // namespace

// The lantern.

SKL_EVENT(o_enkyr39, Create_0) {
    event_inherited(self);
    self[hp] = per_player(1200);
    self[fly_spd] = 0.3;
    self[body] = create(offset(self), obj::o_blt_kyr_flyer_body);
    self[body][depth] = self[depth] + 1;
    self[head] = create(offset(self), obj::lantern_head);
    self[visible] = true;
    self[undmg] = 0;
    self[boss] = 1;
    self[bspd] = 4;
}

SKL_EVENT(o_enkyr39, Step_0) {
    event_inherited(self);
    carry_part(self, self[body]);
}

SKL_STATE_IMPLEMENT(o_enkyr39, fly_update) {
    if (args[0] == 0) return;
    play_sound(snd::kyr_shot, kHighPriority);
    const Num ahead = 90 - 90 * self[image_xscale];
    shoot_fan(obj::o_blt_kyr_aimed, muzzle(self, 18, 0), {ahead, 3, 30}, self[bspd]);
}

SKL_STATES(o_enkyr39) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly,
             {.event = kAirLogic, .image = {0, 0, 0}, .time = {180, 200, 220}, .update = self[fly_update]});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr39) {
    if (in_state(self, kFly)) drift_after_player(self, 16);
}

SKL_DEATH(o_enkyr39) {
    for (Self launched : with(self, self[head])) {
        const Point neck = muzzle(self, kNeckAhead, -kNeckHeight);
        launched[x] = neck.x;
        launched[y] = neck.y;
        launched[image_xscale] = self[image_xscale];
        anim_switch(launched, kFly);
    }
    explode_at(offset(self));
    play_sound(snd::explosion, kNormalPriority);
    leave_picture(self[body]);
    instance_destroy(self[body]);
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self, {.drops = true});
}

// The head.

SKL_EVENT(o_enkyr39a, Create_0) {
    event_inherited(self);
    self[boss] = 1;
    self[hp] = per_player(600);
    self[fly_spd] = 0.5;
    self[shot_tm] = 150;
    self[bspd] = 4;
}

SKL_STATE_IMPLEMENT(o_enkyr39a, fly_start) {
    set_exposed(self, true);
    self[visible] = true;
    self[act_time] = self[shot_tm];
}

SKL_STATE_IMPLEMENT(o_enkyr39a, die_start) {
    begin_explosion_chain(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr39a, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks)) return;
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self);
}

SKL_STATES(o_enkyr39a) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly,
             {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 10), .start = self[fly_start]});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr39a) {
    if (!in_state(self, kFly)) return;
    const auto heading = drift_after_player(self, 8);
    if (!every(self, act_time, self[shot_tm]) || !heading) return;
    play_sound(snd::kyr_shot, kHighPriority);
    shoot_fan(obj::o_blt_kyr_aimed, offset(self, 0, -8), {*heading, 5, 20}, self[bspd]);
}

SKL_DEATH(o_enkyr39a) { anim_switch(self, kDying); }

}  // namespace game
