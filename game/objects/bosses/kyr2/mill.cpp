// The mill (o_enkyr16), a carriage on water wheels that ends stage 2 of KYR world. From the right of its
// arena it lobs a volley, rolls left, volleys again and rolls back. Its hull is armour (o_enkyr17), and its
// claw (o_enkyr18) shoots out at the height of a player's head.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr State kAdvance{"advance"}, kStand2{"stand2"};

const Var body{"body"}, hand{"hand"};
const Var lun_img{"lun_img"};  // how far the wheels have turned, in frames
const Var bx{"bx"};            // where the claw's strike began
const Var stand_start{"stand_start"}, stand_update{"stand_update"};
const Var stand2_start{"stand2_start"}, stand2_update{"stand2_update"};
const Var advance_start{"advance_start"}, advance_update{"advance_update"};
const Var back_start{"back_start"}, ready_update{"ready_update"};

constexpr int kWheelFrames = 3;
constexpr double kWheelTurn = 0.2;  // frames a step
constexpr int kFloorHeight = 188;   // on which its balls bounce
constexpr int kDeathLinks = 20;

constexpr int kClawReach = 208, kClawSpeed = 8;
constexpr int kSegmentWidth = 8;

// From the top of the carriage, over the players' heads.
void lob(Self self, Num pace, int height = -45) {
    create(offset(self, 40, height), obj::o_blt_kyr_volley)[init](pace);
}

void bounce_ball(Self self) {
    create(offset(self, 50, 13), obj::o_blt_kyr_bouncer)[init](45, 4, kFloorHeight);
}

void strike(Self self) { anim_switch(self[hand], kReady); }

void arrive(Self self, const Var& bound, State next) {
    self[x] = self[bound];
    anim_switch(self, next);
}

void roll(Self self) {
    const Num next = self[x] + self[xspd];
    if (in_state(self, kCome)) {
        if (next <= self[max_x]) {
            arrive(self, max_x, kStand);
            self[unhit] = kShotsHurt;
            self[act_time] = self[shot_tm];
            return;
        }
    } else if (in_state(self, kAdvance)) {
        if (next <= self[min_x]) return arrive(self, min_x, kStand2);
    } else if (in_state(self, kBack)) {
        if (next >= self[max_x]) return arrive(self, max_x, kStand);
    } else {
        return;
    }
    self[x] = next;
}

void explode_on_cabin(Self self) { explode_within(offset(self, 0, -30), offset(self, 40, 40)); }

}  // namespace

SKL_EVENT(o_enkyr16, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = per_player(2600);
    self[step] = 0;
    self[boss] = 1;
    self[undmg] = 0;
    self[visible] = true;
    self[body] = create(offset(self), obj::mill_armour);
    self[hand] = create(offset(self, -4, 19), obj::mill_arm);
    self[lun_img] = 0;
    self[xdir] = -1;
    self[walk_spd] = 0.4;
    self[shot_tm] = 360;
    begin_phases(self, per_player(800));
}

SKL_SHARED_METHOD(o_enkyr16, Create_0, init, set_patrol_bounds);

// No hit calls it: the mill keeps its pace to the end.
SKL_IMPLEMENT(o_enkyr16, Create_0, checkhp) {
    if (!phase_completed(self)) return;
    self[walk_spd] += 0.2;
    self[shot_tm] -= 60;
}

SKL_STATE_IMPLEMENT(o_enkyr16, stand_start) { self[xdir] = 0; }

SKL_STATE_IMPLEMENT(o_enkyr16, stand_update) {
    constexpr int kClawBeat = 4;
    const Num beat = args[0];
    if (beat == 0) {
        anim_switch(self, kAdvance);
    } else if (beat < kClawBeat) {
        lob(self, 1.8 + 0.8 * beat);
    } else if (beat == kClawBeat) {
        strike(self);
    } else {
        lob(self, 2 + beat - kClawBeat);
    }
}

SKL_STATE_IMPLEMENT(o_enkyr16, advance_start) { self[xdir] = -1; }
SKL_STATE_IMPLEMENT(o_enkyr16, back_start) { self[xdir] = 1; }
SKL_STATE_IMPLEMENT(o_enkyr16, advance_update) { lob(self, 3.8 + args[0]); }

SKL_STATE_IMPLEMENT(o_enkyr16, stand2_start) {
    strike(self);
    self[xdir] = 0;
    bounce_ball(self);
}

SKL_STATE_IMPLEMENT(o_enkyr16, stand2_update) {
    if (args[0] != 0) return lob(self, 2 + args[0], -42);
    anim_switch(self, kBack);
    bounce_ball(self);
}

SKL_STATE_IMPLEMENT(o_enkyr16, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    set_exposed(self[body], false);
    self[hand][x] = self[x] - 4;  // drawn in and closed
    self[hand][image_index] = 0;
    leave_picture(self[hand]);
    instance_destroy(self[hand]);
    explode_on_cabin(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr16, die_update) {
    if (!continue_chain_to_blast(self, kDeathLinks, explode_on_cabin)) return;
    const Fall fall{.parts = {picture_of(self[body]),
                              picture_of(self),
                              {spr::enkyr16_wheel_left, 0, offset(self, -84, 50)},
                              {spr::enkyr16_wheel_right, 0, offset(self, 49, 54)}}};
    self[visible] = false;  // it is among the parts, so that the wheels stay in front of it
    instance_destroy(self);
    instance_destroy(self[body]);
    report_to_stage(self);
    play_final_blast(self, fall);
}

SKL_STATES(o_enkyr16) {
    anim_add(self, kCome, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kStand,
             {.event = kGroundLogic,
              .image = {1, 1, 1, 1, 1, 1, 1},
              .time = {30, 80, 130, 150, 190, 240, 250},
              .start = self[stand_start],
              .update = self[stand_update]});
    anim_add(self, kAdvance,
             {.event = kGroundLogic,
              .image = {1, 1},
              .time = evenly(2, 40),
              .start = self[advance_start],
              .update = self[advance_update]});
    anim_add(self, kStand2,
             {.event = kGroundLogic,
              .image = {1, 1, 1},
              .time = {20, 70, 90},
              .start = self[stand2_start],
              .update = self[stand2_update]});
    anim_add(self, kBack,
             {.event = kGroundLogic,
              .image = {1, 1},
              .time = evenly(2, 40),
              .start = self[back_start],
              .update = self[advance_update]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kCome);
}

SKL_EVENT(o_enkyr16, Step_0) {
    event_inherited(self);
    for (Self armour : with(self, self[body])) armour[x] = self[x];
    for (Self claw : with(self, self[hand])) {
        if (in_state(claw, kIdle)) claw[x] = self[x] - 4;
    }
}

SKL_GROUND_LOGIC(o_enkyr16) {
    if (in_state(self, kDying)) return;
    self[xspd] = self[xdir] * self[walk_spd];
    roll(self);
    self[lun_img] += self[xdir] * kWheelTurn;
    if (self[lun_img] < 0) self[lun_img] += kWheelFrames;
    if (in_state(self, kCome) || !every(self, act_time, self[shot_tm])) return;
    play_sound(snd::kyr_shot, kHighPriority);
    shoot(obj::o_blt_kyr_cannon, offset(self, -60, 53), 180, 3.6);
}

SKL_DEATH(o_enkyr16) { anim_switch(self, kDying); }

SKL_HURT(o_enkyr16) {
    self[body][red_tm] = self[red_tm];
    self[hand][red_tm] = self[red_tm];
}

SKL_EVENT(o_enkyr16, Draw_0) {
    const HitFlash flash(self);
    const Num turned = floor(self[lun_img]) % kWheelFrames;
    draw_self(self);
    draw_sprite(self, spr::enkyr16_wheel_left, turned, self[x] - 84, self[y] + 50);
    draw_sprite(self, spr::enkyr16_wheel_right, turned, self[x] + 49, self[y] + 54);
}

// The armour has no states, so it does nothing but be in the way.

SKL_EVENT(o_enkyr17, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[unhit] = kShotsAbsorbed;
    self[undmg] = 0;
    self[visible] = true;
}

// The claw.

SKL_EVENT(o_enkyr18, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[visible] = true;
}

SKL_STATE_IMPLEMENT(o_enkyr18, ready_update) {
    self[bx] = self[x];
    self[undmg] = 0;
    anim_switch(self, kAdvance);
}

SKL_STATES(o_enkyr18) {
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kReady, {.event = kGroundLogic, .image = {1}, .time = {10}, .update = self[ready_update]});
    for (const State state : {kAdvance, kBack}) anim_add(self, state, {.event = kGroundLogic, .image = {1}});
    anim_switch(self, kIdle);
}

SKL_GROUND_LOGIC(o_enkyr18) {
    if (in_state(self, kAdvance)) {
        self[x] = max(self[x] - kClawSpeed, self[bx] - kClawReach);
        if (self[x] <= self[bx] - kClawReach) anim_switch(self, kBack);
    } else if (in_state(self, kBack)) {
        self[x] = min(self[x] + kClawSpeed, self[bx]);
        if (self[x] < self[bx]) return;
        self[undmg] = 1;
        anim_switch(self, kIdle);
    }
}

SKL_EVENT(o_enkyr18, Draw_0) {
    const HitFlash flash(self);
    draw_self(self);
    if (!in_state(self, kAdvance, kBack)) return;
    for (Num at = self[x]; at <= self[bx]; at += kSegmentWidth)
        draw_sprite(self, spr::enkyr18_segment, 0, at, self[y]);
}

}  // namespace game
