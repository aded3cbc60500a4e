#include "game/objects/enemies/soldiers/walker.h"

namespace game {
namespace {

constexpr int kWallJump = -4;
constexpr int kFootHeight = 4;
constexpr int kTuckHeight = 4;

void lift_out_of_ground(Self self) {
    if (coll_rect(self, self[x] - self[half_width], self[y] - kFootHeight, self[x] + self[half_width] - 1,
                  self[y], obj::o_plat))
        self[y] -= 1;
}

// True when something is in the way.
bool walk_ahead(Self self) {
    self[xspd] = self[image_xscale] * self[walk_spd];
    return move_land_x(self, kWalkProbeHeight);
}

// True when he has landed.
bool fly(Self self, const Val& probe_height, Num foot_offset) {
    if (move_land_x(self, probe_height) && self[yspd] >= 0) {
        turn_around(self);
        self[xspd] *= -1;
    }
    return move_y(self, foot_offset);
}

void remove_if_below_room(Self self) {
    if (self[bbox_top] > room_height()) instance_destroy(self);
}

}  // namespace

void wait_to_walk(Self self) {
    if (!is_come(self)) return;
    wake(self);
    player_dir(self);
    lift_out_of_ground(self);
    anim_switch(self, kWalk);
}

void turn_around(Self self) { self[image_xscale] *= -1; }

void jump_off(Self self, Num upward_speed) {
    self[yspd] = upward_speed;
    anim_switch(self, kJump);
}

void walk_turning_at_walls(Self self) {
    if (walk_ahead(self)) turn_around(self);
}

void walk_jumping_at_walls(Self self) {
    if (walk_ahead(self)) jump_off(self, kWallJump);
}

void remove_if_far_away(Self self) {
    if (self[x] > cam_x() + 2 * kViewWidth || self[x] < cam_x() - kViewWidth) instance_destroy(self);
}

void common_jump_start(Self self) { self[xspd] = self[image_xscale] * self[jump_xspd]; }

void common_jump2_start(Self self) {
    common_jump_start(self);
    wake(self);
    self[yspd] = kLowHop;
}

void walker_air_logic(Self self, const Val& probe_height) {
    death_flight(self);
    if (in_state(self, kDying)) return;
    if (fly(self, probe_height, 0)) {
        if (in_state(self, kJump2)) player_dir(self);
        anim_switch(self, kWalk);
    }
    remove_if_below_room(self);
}

void start_tucked_jump(Self self, Num upward_speed) {
    set_mask(self, spr::mask_short);
    common_jump_start(self);
    self[yspd] = upward_speed;
    self[y] -= kTuckHeight;
}

void tucked_air_logic(Self self) {
    death_flight(self);
    if (in_state(self, kDying)) return;
    if (fly(self, undefined, kTuckHeight)) {
        set_mask(self, spr::mask_stand);
        anim_switch(self, kWalk);
    }
    remove_if_below_room(self);
}

void walk_and_shoot(Self self, Num hop_speed, void (*at_view_edge)(Self)) {
    if (in_state(self, kWait)) {
        wait_to_walk(self);
    } else if (!on_land(self)) {
        jump_off(self, hop_speed);
    } else if (in_state(self, kWalk)) {
        // He still takes this step, already facing his target.
        if (act_time_over(self)) anim_switch(self, kShot);
        walk_jumping_at_walls(self);
        at_view_edge(self);
    }
}

void resume_walk(Self self) {
    self[image_xscale] = self[xdir];
    self[act_time] = self[shot_tm];
    anim_switch(self, kWalk);
}

}  // namespace game
