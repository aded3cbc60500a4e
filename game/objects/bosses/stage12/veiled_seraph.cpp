// The seraph as it first comes, wrapped in wings that stop every shot. It hunts the players across the roofs
// with three patterns in turn, until the stage sends it away.
#include "game/objects/bosses/stage12/cathedral.h"

namespace game {
namespace {

const Var by{"by"};  // the height about which it bobs

enum Pattern { kRain, kFireballs, kSpreads, kPatterns };

constexpr int kTicks[kPatterns] = {30, 20, 18};
constexpr int kMuzzle = 28;
constexpr int kClimbSpeed = 2;
constexpr int kTurnMargin = 40;  // from the view's sides
constexpr int kBob = 8;
constexpr int kGoneY = -56;

Point unsteady_muzzle(Self self) { return offset(self, random_range(-4, 4), kMuzzle); }

void fire_tick(Self self) {
    if (self[step] == kRain) {
        const Point from = unsteady_muzzle(self);
        shoot(obj::o_blt_e_dart, from, 270 + random_range(-8, 8), self[bspd]);
    } else if (self[step] == kFireballs && self[count] % 6 == 1) {
        const Point from = unsteady_muzzle(self);
        shoot(obj::o_blt_e_fireball, from, get_near_player_dir(from.x, from.y), 3);
    } else if (self[step] == kSpreads && self[count] % 9 == 2) {
        shoot_fan(obj::o_blt_e_plasma, offset(self, 0, kMuzzle), {.middle = 270, .bullets = 3, .spacing = 45},
                  3);
    }
}

void hover(Self self) {
    self[x] += self[xdir] * self[spd];
    const Num across = self[x] - cam_x();
    if (self[xdir] < 0 ? across < kTurnMargin : across > kViewWidth - kTurnMargin) self[xdir] *= -1;
    self[swing_time] += 1;
    self[y] = swing(self, self[by] - kBob, self[by] + kBob, 0, 0.2);
}

}  // namespace

SKL_EVENT(o_enemy84, Create_0) {
    set_up_relic(self, 9);
    self[y] -= 1;
    self[unhit] = kShotsAbsorbed;
    self[undmg] = 0;
    self[step] = kRain;
    self[count] = 0;
    self[bspd] = 6;
    self[xdir] = -1;
    self[spd] = 1.8;
}

SKL_IMPLEMENT(o_enemy84, Create_0, init) { self[by] = args[0]; }

SKL_STATE_METHOD(o_enemy84, idle_update) {
    if (args[0] != 0) return;
    self[count] = 0;
    anim_switch(self, kShot);
}

SKL_STATE_METHOD(o_enemy84, shot_update) {
    self[count] += 1;
    if (self[count] <= kTicks[self[step].to_int()]) return fire_tick(self);
    self[step] = (self[step] + 1) % kPatterns;
    anim_switch(self, kIdle);
}

SKL_STATES(o_enemy84) {
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kAirLogic, .image = {0, 1}, .time = {160, 180}, .update = self[idle_update]});
    anim_add(self, kShot, {.event = kAirLogic, .image = {1}, .time = {5}, .update = self[shot_update]});
    anim_add(self, kLeave, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy84) {
    if (in_state(self, kCome)) {
        self[y] += kClimbSpeed;
        if (self[y] < self[by]) return;
        self[swing_time] = 0;
        anim_switch(self, kIdle);
    } else if (in_state(self, kLeave)) {
        self[y] -= kClimbSpeed;
        if (self[y] < kGoneY) instance_destroy(self);
    } else {
        hover(self);
    }
}

}  // namespace game
