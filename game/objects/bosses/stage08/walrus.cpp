// The walrus of stage 8 paces the view and stops to throw two mines; at every third stop he charges from side
// to side. Damage makes him faster.
#include "game/objects/bosses/stage08/keeper.h"
#include "game/scripts/hit_flash.h"

namespace game::keeper {
namespace {

constexpr State kRush{"rush"}, kRush2{"rush2"}, kRush3{"rush3"};  // he takes aim, charges, gets his breath

const Var rush_spd{"rush_spd"};

constexpr int kThrowsPerCharge = 2;  // `step` counts them
constexpr int kShortestRun = 180;
constexpr int kFirstStrideFrame = 3, kStrideFrames = 6;
constexpr double kStrideLength = 42;  // in pixels, of both feet

void advance(Self self, Num velocity) {
    self[x] += self[image_xscale] * velocity;
    turn_at_view_edge(self);
}

void end_walk(Self self) {
    const bool throws = self[step] < kThrowsPerCharge;
    self[step] = throws ? self[step] + 1 : Num(0);
    anim_switch(self, throws ? kThrow : kRush);
}

void throw_mine(Self self) {
    const Val mine = release_mine(self);
    const Num ahead = random_range(0.6, 1);
    const Num upwards = random_range(1, 2);
    mine[init](self[image_xscale] * ahead, -upwards);
}

}  // namespace

SKL_EVENT(o_enemy57, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_thrower_boss);
    wake(self);
    self[unhit] = kShotsAbsorbed;
    self[boss] = 1;
    self[hp] = per_player(3400);
    begin_phases(self, per_player(800));
    self[walk_spd] = 1.4;
    self[rush_spd] = 4;
    self[step] = 0;
}

SKL_IMPLEMENT(o_enemy57, Create_0, start) { anim_switch(self, kWalk); }

SKL_IMPLEMENT(o_enemy57, Create_0, checkhp) { result = phase_completed(self); }

SKL_STATE_METHOD(o_enemy57, walk_start) { self[act_time] = kShortestRun + irandom(90); }

SKL_STATE_IMPLEMENT(o_enemy57, throw_start) {
    self[xdir] = self[image_xscale];
    player_dir(self);
}

SKL_STATE_IMPLEMENT(o_enemy57, throw_update) {
    if (is_any_of(args[0], 1, 3)) {
        throw_mine(self);
    } else if (args[0] == 2) {
        player_dir(self);
    } else if (args[0] == 0) {
        self[image_xscale] = self[xdir];
        anim_switch(self, kWalk);
    }
}

SKL_STATE_METHOD(o_enemy57, rush_start) { player_dir(self); }

SKL_STATE_METHOD(o_enemy57, rush_update) { anim_switch(self, kRush2); }

SKL_STATE_METHOD(o_enemy57, rush2_start) { self[act_time] = kShortestRun + irandom(30); }

SKL_STATE_METHOD(o_enemy57, rush3_update) {
    player_dir(self);
    anim_switch(self, kWalk);
}

SKL_SHARED_STATE_METHOD(o_enemy57, die_start, begin_dying);
SKL_SHARED_STATE_METHOD(o_enemy57, die_update, continue_dying);

SKL_STATES(o_enemy57) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk,
             {.event = kGroundLogic, .image = {1, 0}, .time = {10, 20}, .start = self[walk_start]});
    anim_add(self, kThrow,
             {.event = kGroundLogic,
              .image = {0, 2, 0, 2, 0},
              .time = {20, 30, 40, 50, 80},
              .start = self[throw_start],
              .update = self[throw_update]});
    anim_add(self, kRush,
             {.event = kGroundLogic,
              .image = {0},
              .time = {20},
              .start = self[rush_start],
              .update = self[rush_update]});
    anim_add(self, kRush2,
             {.event = kGroundLogic, .image = {1, 0}, .time = {6, 12}, .start = self[rush2_start]});
    anim_add(self, kRush3, {.event = kGroundLogic, .image = {0}, .time = {30}, .update = self[rush3_update]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy57) {
    if (!in_state(self, kWalk, kRush2)) return;
    const bool walks = in_state(self, kWalk);
    if (!act_time_over(self)) {
        advance(self, self[walks ? walk_spd : rush_spd]);
    } else if (walks) {
        end_walk(self);
    } else {
        anim_switch(self, kRush3);
    }
}

// On the move his feet keep pace with the ground, at any speed.
SKL_EVENT(o_enemy57, Draw_0) {
    if (!in_state(self, kWalk, kRush2)) return event_inherited(self);
    const Num strides = self[x] * self[image_xscale] / kStrideLength;
    const Num frame = kFirstStrideFrame + floor((strides - floor(strides)) * kStrideFrames);
    const HitFlash flash(self);
    draw_spr(self, self[sprite_index], frame, self[x], self[y], self[image_xscale], 1);
}

SKL_DEATH(o_enemy57) { anim_switch(self, kDying); }

SKL_HURT(o_enemy57) {
    if (!self[checkhp]()) return;
    self[walk_spd] += 0.2;
    self[rush_spd] += 0.4;
}

}  // namespace game::keeper
