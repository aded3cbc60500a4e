// A runner with a knife, who jumps at walls and hops off ledges. o_enemy00a first marches a little way
// through anything, to come out of a doorway; o_enemy16 is faster, and o_enemy16a also hops higher.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {
namespace {

constexpr int kMarchSteps = 14;
constexpr int kLowFrame = 1;

Animation running() { return {.event = kGroundLogic, .image = {0, 1, 2, 3, 1, 4}, .time = evenly(6, 7)}; }

void add_states(Self self) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, running());
    anim_add(self, kJump, {.event = kAirLogic, .image = {5}, .start = self[jump_start]});
    anim_add(self, kJump2, {.event = kAirLogic, .image = {5}, .start = self[jump2_start]});
    add_common_die_state(self, 1);
    anim_switch(self, kWait);
}

void ground_logic(Self self, Num hop_speed) {
    if (in_state(self, kWait)) {
        wait_to_walk(self);
    } else if (!on_land(self)) {
        jump_off(self, hop_speed);
    } else {
        walk_jumping_at_walls(self);
        remove_if_far_away(self);
    }
}

void air_logic(Self self) { walker_air_logic(self, kWalkProbeHeight); }

void start_march(Self self) {
    wake(self);
    player_dir(self);
    self[act_time] = kMarchSteps;
    anim_switch(self, kWalk2);
}

}  // namespace

SKL_EVENT(o_enemy00, Create_0) {
    event_inherited(self);
    self[hit_sfx] = snd::hit_soft;
    set_mask(self, spr::mask_stand);
    self[walk_spd] = 1.4;
    self[jump_xspd] = 1.1;
}

SKL_SHARED_STATE_METHOD(o_enemy00, jump_start, common_jump_start);
SKL_SHARED_STATE_METHOD(o_enemy00, jump2_start, common_jump2_start);
SKL_SHARED_STATES(o_enemy00, add_states);

SKL_GROUND_LOGIC(o_enemy00) { ground_logic(self, kLowHop); }

SKL_COMMON_DEATH(o_enemy00, air_logic);

SKL_EVENT(o_enemy00, Draw_0) { draw_shifted(self, 0, self[image_index] == kLowFrame ? 1 : 0); }

SKL_STATES(o_enemy00a) {
    anim_add(self, kWalk2, running());
    add_states(self);
}

SKL_GROUND_LOGIC(o_enemy00a) {
    if (in_state(self, kWait)) {
        if (is_come(self)) start_march(self);
    } else if (in_state(self, kWalk2)) {
        self[x] += self[image_xscale] * self[walk_spd];
        if (act_time_over(self)) jump_off(self, kLowHop);
    } else {
        ground_logic(self, kLowHop);
    }
}

SKL_EVENT(o_enemy16, Create_0) {
    event_inherited(self);
    self[walk_spd] = 1.5;
}

SKL_GROUND_LOGIC(o_enemy16a) { ground_logic(self, kHighHop); }

}  // namespace game
