// The angler of stage 8 leaps about the view and throws a mine after her third and fifth landing. Then she
// springs out of sight, and dives on a player. Damage shortens her pauses.
#include "game/objects/bosses/stage08/keeper.h"

namespace game::keeper {
namespace {

constexpr State kLand2{"land2"};  // after the dive

const Var atime{"atime"};  // what is left of the pause
const Var land_tm{"land_tm"}, hide_tm{"hide_tm"};
const Var fall_spd{"fall_spd"};  // at the start of the dive

constexpr int kFirstThrow = 3, kSecondThrow = 5;  // of the landings, which `step` counts
constexpr int kSpringSpeed = 10;
constexpr int kFastestDive = 10;
constexpr int kQuakeSteps = 10;

bool pause_over(Self self) {
    self[atime] -= 1;
    return self[atime] <= 0;
}

void show(Self self, bool shown) {
    self[visible] = shown;
    set_exposed(self, shown);
}

// True on landing. She is not held to the speed at which others fall.
bool plummet(Self self) {
    self[yspd] = min(self[yspd] + self[grav], kFastestDive);
    return move_y(self);
}

void leap(Self self) {
    if (plummet(self)) return anim_switch(self, kLand);
    self[x] += self[xspd];
    if (turn_at_view_edge(self)) self[xspd] *= -1;
}

void spring(Self self) {
    move_y(self);
    if (self[y] >= cam_y()) return;
    show(self, false);
    anim_switch(self, kHide);
}

void dive(Self self) {
    if (!plummet(self)) return;
    play_sound(snd::slam, kNormalPriority);
    anim_switch(self, kLand2);
    first(obj::o_stage)[set_quake](kQuakeSteps);
}

}  // namespace

SKL_EVENT(o_enemy58, Create_0) {
    event_inherited(self);
    self[hp] = per_player(3000);
    begin_phases(self, per_player(700));
    self[grav] = 0.3;
    self[land_tm] = 40;
    self[fall_spd] = 5;
    self[hide_tm] = 50;
}

SKL_IMPLEMENT(o_enemy58, Create_0, start) { anim_switch(self, kLand); }

SKL_STATE_IMPLEMENT(o_enemy58, throw_start) { player_dir(self); }

SKL_STATE_IMPLEMENT(o_enemy58, throw_update) {
    if (args[0] == 1) release_mine(self)[init](0.8 * self[image_xscale], -1);
    if (args[0] == 0) anim_switch(self, self[step] == kFirstThrow ? kJump : kJump2);
}

SKL_STATE_METHOD(o_enemy58, jump_start) {
    self[yspd] = random_range(-7, -8);
    self[xspd] = self[image_xscale] * random_range(1.8, 2);
}

SKL_STATE_METHOD(o_enemy58, jump2_start) { self[yspd] = -kSpringSpeed; }

SKL_STATE_METHOD(o_enemy58, hide_start) { self[atime] = self[hide_tm]; }

SKL_STATE_METHOD(o_enemy58, hide_update) {
    self[yspd] = self[fall_spd];
    show(self, true);
    if (const Val player = nearest_player(self)) self[x] = player[x];
    anim_switch(self, kFall);
}

SKL_STATE_METHOD(o_enemy58, land_start) { self[atime] = self[land_tm]; }

SKL_STATE_METHOD(o_enemy58, land2_update) {
    if (args[0] == 1) return player_dir(self);
    self[step] = 0;
    anim_switch(self, kJump);
}

SKL_SHARED_STATE_METHOD(o_enemy58, die_start, begin_dying);
SKL_SHARED_STATE_METHOD(o_enemy58, die_update, continue_dying);

SKL_STATES(o_enemy58) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kThrow,
             {.event = kGroundLogic,
              .image = {0, 2, 0},
              .time = {20, 30, 50},
              .start = self[throw_start],
              .update = self[throw_update]});
    anim_add(self, kJump, {.event = kAirLogic, .image = {3}, .start = self[jump_start]});
    anim_add(self, kJump2, {.event = kAirLogic, .image = {3}, .start = self[jump2_start]});
    anim_add(self, kHide, {.event = kAirLogic, .image = {0}, .start = self[hide_start]});
    anim_add(self, kFall, {.event = kAirLogic, .image = {3}});
    anim_add(self, kLand, {.event = kGroundLogic, .image = {0}, .start = self[land_start]});
    anim_add(self, kLand2,
             {.event = kGroundLogic, .image = {0, 0}, .time = {20, 50}, .update = self[land2_update]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy58) {
    if (!in_state(self, kLand) || !pause_over(self)) return;
    self[step] += 1;
    anim_switch(self, is_any_of(self[step], kFirstThrow, kSecondThrow) ? kThrow : kJump);
}

SKL_AIR_LOGIC(o_enemy58) {
    if (in_state(self, kJump)) {
        leap(self);
    } else if (in_state(self, kJump2)) {
        spring(self);
    } else if (in_state(self, kFall)) {
        dive(self);
    } else if (pause_over(self)) {
        self[hide_update]();
    }
}

SKL_HURT(o_enemy58) {
    if (!self[checkhp]()) return;
    self[land_tm] -= 10;
    self[fall_spd] += 1;
    self[hide_tm] -= 10;
}

}  // namespace game::keeper
