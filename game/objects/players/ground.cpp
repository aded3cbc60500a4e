// A step on the ground: walking, aiming, ducking and sliding, and the ways of leaving it.
#include "game/objects/players/player.h"

namespace game {
namespace {

constexpr int kProbeHeight = 16;  // only the legs meet walls
constexpr int kDropDepth = 4;
constexpr int kFootReach = 6;
constexpr double kSlideFriction = 0.25;

bool is_standing(Self self) { return in_state(self, kStand, kStand2); }

Aim pose_aim(Self self) { return aim_of_state(self[anim]).value_or(Aim::kLevel); }

void lose_ground(Self self) {
    self[miss] = 0;
    if (!self[lockshot]) return anim_switch(self, falling_state(held_aim(self)));

    Aim aim = pose_aim(self);
    if (in_state(self, kSlide)) aim = aim_of_direction(self[lockdir]).value_or(Aim::kLevel);
    anim_switch(self, falling_state(aim == Aim::kDown ? Aim::kLevel : aim));
}

void walk(Self self) {
    self[add_xspd]();
    if (!self[lockshot]) self[image_xscale] = self[xdir];
    const State next = walking_state(self[lockshot] ? pose_aim(self) : held_aim(self));
    if (is_walking(self)) {
        anim_switch_keep(self, next);
    } else {
        anim_switch(self, next);
    }
}

// An aimed walk heeds only the direction that it was aiming in; any other takes effect a step later.
State resting_state(Self self) {
    const bool locked(self[lockshot]);
    const bool up_held = self[ydir] == -1, down_held = self[ydir] == 1;
    const Aim aim = pose_aim(self);
    if (is_walking(self) && aim != Aim::kLevel) {
        if (locked || aim == Aim::kUp) return standing_state(aim);
        if (aim == Aim::kUp45) return up_held ? kAimUp : kStand;
        return down_held ? kDuck : kStand;
    }
    if (down_held) return kDuck;
    if (locked) return standing_state(aim);
    return up_held ? kAimUp : kStand;
}

void rest(Self self, const Character& character) {
    self[sub_xspd]();
    const State next = resting_state(self);
    if (next != kStand || !is_standing(self)) return anim_switch(self, next);

    if (!character.idle_after || self[fire] != 0) return;
    self[stand_time] -= 1;
    if (self[stand_time] <= 0) anim_switch(self, kStand2);
}

void upright(Self self, const Character& character) {
    if (self[jump]) return anim_switch(self, kJump);
    if (self[shot] && !(self[slide] && is_standing(self))) {
        self[try_shot]();
        if (self[fire] == 1 && in_state(self, kStand2)) anim_switch(self, kStand);
    }
    if (self[slide]) return anim_switch(self, kSlide);
    if (self[xdir] != 0) {
        walk(self);
    } else {
        rest(self, character);
    }
}

bool on_firm_ground(Self self) {
    return std::ranges::any_of(std::array{obj::o_wall, obj::o_plat_firm, obj::o_slope_firm}, [&](int ground) {
        return bool(coll_rect(self, self[x] - kFootReach, self[y] + 1, self[x] + kFootReach,
                              self[y] + kDropDepth, ground));
    });
}

void duck(Self self) {
    if (self[jump]) {
        if (self[ydir] != 1 || on_firm_ground(self)) return anim_switch(self, kJump);
        self[y] += kDropDepth;
        return anim_switch(self, kFallDown);
    }
    if (self[shot]) self[try_shot]();
    if (self[slide]) return anim_switch(self, kSlide);

    if (self[xdir] != 0) {
        self[image_xscale] = self[xdir];
        if (!self[lockshot]) walk(self);
    } else {
        self[sub_xspd]();
        if (!self[lockshot]) anim_switch(self, resting_state(self));
    }
}

void slide_on(Self self) {
    if (self[jump]) {
        self[miss] = 0;
        self[xspd] = 0;
        return anim_switch(self, kJump);
    }
    self[xspd] = max(0, abs(self[xspd]) - kSlideFriction) * sign(self[xspd]);
    const bool getting_up = self[anim_index] == 1;
    if (getting_up && self[xdir] != 0 && self[lockdir] == kNoDirection) self[image_xscale] = self[xdir];
}

}  // namespace

void ground_logic(Self self, const Character& character) {
    if (!is_alive(self)) return;
    if (!on_land(self)) return lose_ground(self);

    if (in_state(self, kDuck)) {
        duck(self);
    } else if (in_state(self, kSlide)) {
        slide_on(self);
    } else if (!in_state(self, kDying3, kDying4)) {
        upright(self, character);
    }
    move_land_x(self, kProbeHeight);
}

}  // namespace game
