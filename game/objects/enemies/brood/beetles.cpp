// A beetle (o_enemy75) runs across the view, and takes wing where its ground ends. The queen's nurses hatch
// in her arena, patrol the floor (o_enemy75a) or shoot from the ceiling (o_enemy75b), and then fly home to
// heal her.
#include "game/objects/bosses/boss.h"
#include "game/objects/enemies/brood/brood.h"

namespace game {
namespace {

const Var fly_spd{"fly_spd"};

constexpr int kBodyHeight = 12;
constexpr int kLostBeyondView = 64;
constexpr int kSinksAbove = 96;  // in the view; below this it rises

constexpr int kShotPeriod = 120, kShots = 2;
constexpr int kArrivalDistance = 2;
constexpr int kNourishment = 50;

void advance(Self self) { self[x] += self[walk_spd] * self[image_xscale]; }

void cross_view(Self self) {
    advance(self);
    const Num past_middle = self[image_xscale] * (self[x] - cam_x() - kViewWidth / 2);
    if (past_middle > kViewWidth / 2 + kLostBeyondView) instance_destroy(self);
}

void set_off(Self self) {
    view_dir(self);
    anim_switch(self, kWalk);
}

void fly_home(Self self) {
    self[dir] = point_direction(self[x], self[y], self[tx], self[ty]);
    anim_switch(self, kFly);
}

void shoot_or_fly_home(Self self) {
    self[step] += 1;
    if (self[step] > kShots) return fly_home(self);
    self[act_time] = kShotPeriod;
    shoot(obj::o_blt_e_aimed, offset(self), get_near_player_dir(self[x], self[y]), self[bspd]);
}

void make_rounds(Self self, void (*when_time_is_up)(Self)) {
    if (in_state(self, kWait)) return set_off(self);
    if (act_time_over(self)) when_time_is_up(self);
    advance(self);
    if (self[image_xscale] > 0 ? self[x] >= self[max_x] : self[x] <= self[min_x]) self[image_xscale] *= -1;
}

}  // namespace

SKL_EVENT(o_enemy75, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_minion);
    self[hp] = 40;
    self[walk_spd] = 1.9;
}

SKL_STATES(o_enemy75) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {0, 1, 0, 2}, .time = evenly(4, 6)});
    anim_add(self, kFly, {.event = kAirLogic, .image = {2}});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy75) {
    if (in_state(self, kWait)) {
        if (!is_come(self)) return;
        wake(self);
        set_off(self);
    } else if (on_land(self)) {
        cross_view(self);
    } else {
        self[yspd] = self[y] < cam_y() + kSinksAbove ? 1 : -1;
        anim_switch(self, kFly);
    }
}

SKL_AIR_LOGIC(o_enemy75) {
    self[y] += self[yspd];
    cross_view(self);
}

SKL_DEATH(o_enemy75) {
    const Point body = offset(self, 0, -kBodyHeight);
    blow_up(self, body.x, body.y);
    fire_dblt(self, body.x, body.y);
}

SKL_EVENT(o_enemy75a, Create_0) {
    event_inherited(self);
    self[y] += 1;
    wake(self);
    self[act_time] = 360;
    self[fly_spd] = 1.5;
    self[walk_spd] = 1.7;
    self[hp] = per_player(30);
}

// init(the ends of its rounds, the point that it flies home to)
SKL_IMPLEMENT(o_enemy75a, Create_0, init) {
    set_patrol_bounds(self, args, result);
    self[tx] = args[2];
    self[ty] = args[3];
}

SKL_GROUND_LOGIC(o_enemy75a) { make_rounds(self, fly_home); }

SKL_AIR_LOGIC(o_enemy75a) {
    self[x] += lengthdir_x(self[fly_spd], self[dir]);
    self[y] += lengthdir_y(self[fly_spd], self[dir]);
    if (point_distance(self[x], self[y], self[tx], self[ty]) > kArrivalDistance) return;
    instance_destroy(self);
    for (Self queen : with(self, obj::brood_queen)) queen[addhp](kNourishment);
}

SKL_EVENT(o_enemy75b, Create_0) {
    event_inherited(self);
    self[image_yscale] = -1;
    self[bspd] = 2.4;
    self[act_time] = kShotPeriod;
    self[step] = 0;
}

SKL_GROUND_LOGIC(o_enemy75b) { make_rounds(self, shoot_or_fly_home); }

}  // namespace game
