// A gunner with a rocket on his back. He crosses the view in straight lines, turning back at its edges, and
// fires at the nearest player. When his time is up he flies off.
#include "game/objects/enemies/flyer.h"

namespace game {
namespace {

const Var fly_dir{"fly_dir"};
const Var count{"count"};  // beats since the last turn

constexpr int kBeat = 30;
constexpr int kBeatsBetweenTurns = 6;
constexpr int kGoalHeight = 144;
constexpr int kChestHeight = 14;

void pick_target(Self self) {
    self[tag] = nearest_player(self);
    face_quarry(self);
}

bool is_near_edge(Self self) {
    const Point at{self[x] - cam_x(), self[y] - cam_y()};
    return at.x < 32 || at.x > kViewWidth - 32 || at.y < 40 || at.y > kViewHeight - 48;
}

// For a point a little beyond the middle of the view.
void turn_inwards(Self self) {
    pick_target(self);
    self[count] = 0;
    const Num middle = cam_x() + kViewWidth / 2;
    const Num beyond = random_range(0, 32) * (self[x] < middle ? 1 : -1);
    self[fly_dir] = point_direction(self[x], self[y], middle + beyond, cam_y() + kGoalHeight);
}

// Straight up or down is as far back as he can aim.
Num within_reach(Self self, Num aim) {
    if (self[image_xscale] < 0) return clamp(aim, 90, 270);
    if (aim <= 90 || aim >= 270) return aim;
    return aim < 180 ? 90 : 270;
}

void shoot(Self self) {
    const Point from = muzzle(self, 9, -25);
    if (const auto aim = aim_at_player(self, from))
        fire(self, from, within_reach(self, *aim), obj::o_blt_e_pellet);
}

void take_off(Self self) {
    self[fly_dir] = entry_direction(self);
    pick_target(self);
    self[count] = 0;
    wake(self);
    anim_switch(self, kFly);
}

void fly(Self self) {
    const bool leaving = act_time_over(self);
    if (!instance_exists(self[tag])) self[tag] = nearest_player(self);
    face_quarry(self);
    self[x] += lengthdir_x(self[spd], self[fly_dir]);
    self[y] += lengthdir_y(self[spd], self[fly_dir]);
    if (leaving && !in_view(self)) instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_enemy50, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hit_sfx] = snd::hit_soft;
    self[mask_index] = spr::mask_short;
    self[hp] = 40;
    self[bspd] = 1.6;
    self[spd] = 1.4;
    self[act_time] = 900;
}

SKL_STATE_METHOD(o_enemy50, fly_update) {
    if (self[act_time] > 0) {
        self[count] += 1;
        if (self[count] >= kBeatsBetweenTurns && is_near_edge(self)) return turn_inwards(self);
    }
    if (self[count] % 2 == 1 && in_view(self)) shoot(self);
}

SKL_STATES(o_enemy50) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly, {.event = kAirLogic, .image = {0}, .time = {kBeat}, .update = self[fly_update]});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy50) {
    if (in_state(self, kFly)) {
        fly(self);
    } else if (is_come(self)) {
        take_off(self);
    }
}

SKL_DEATH(o_enemy50) { machine_death_above(self, kChestHeight); }

SKL_EVENT(o_enemy50, Draw_0) {
    event_inherited(self);
    if (!less_time(8, 4)) return;
    const Point nozzle = muzzle(self, -10, -16);
    draw_spr(self, spr::enemy50_exhaust, 0, nozzle.x, nozzle.y, self[image_xscale], 1);
}

}  // namespace game
