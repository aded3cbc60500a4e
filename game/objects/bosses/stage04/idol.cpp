// The two-armed idol that ends stage 4. It can be hurt only while its jaws are open to spit fans of
// fireballs, which grow denser in each of its three phases, and it drops pairs of bombs. Its arms wake it.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

const Var fire_tm{"fire_tm"};      // the pause between bomb drops
const Var fire_time{"fire_time"};  // steps until the next

constexpr State kAttacks[] = {kShot, kShot2, kShot3};  // by phase
constexpr int kPulseSteps[] = {10, 8, 6};              // of a frame of its sides, by phase
constexpr int kHastePerPhase = 20;
constexpr int kArmLength = 80;
constexpr int kBombFloor = 231;
constexpr int kLastSteps = 16;  // before it bursts

int phase(Self self) { return min(self[step], 2).to_int(); }

Point mouth(Self self) { return offset(self, 0, 35); }

void spit(Self self, int fireballs) {
    shoot_fan(obj::o_blt_e_fireball, mouth(self),
              {.middle = 270, .bullets = fireballs, .spacing = 30, .jitter = 3}, 2.6);
}

// Every attack opens the jaws with a fan at frame 1 and shuts them at its last frame.
void work_jaws(Self self, Num frame, int first_fan, int last_frame) {
    if (frame == 1) {
        self[unhit] = kShotsHurt;
        spit(self, first_fan);
    }
    if (frame == last_frame) self[unhit] = kShotsPass;
    if (frame == 0) anim_switch(self, kIdle);
}

}  // namespace

void wake_idol(Self self) { switch_all(self, obj::idol_claw, kAppear); }

SKL_EVENT(o_enemy29, Create_0) {
    event_inherited(self);
    self[depth] = 10;
    self[boss] = 1;
    self[hp] = per_player(2400);
    begin_phases(self, per_player(850));
    self[shot_tm] = 170;
    self[fire_tm] = 400;
    self[fire_time] = self[fire_tm];
    self[visible] = true;
    create(offset(self, 56, 48), obj::idol_claw)[init](kArmLength, 45);
    create(offset(self, -56, 48), obj::idol_claw)[init](kArmLength, 135);
    self[step] = 0;
}

SKL_IMPLEMENT(o_enemy29, Create_0, checkhp) {
    result = phase_completed(self);
    if (result) self[step] += 1;
}

SKL_STATE_METHOD(o_enemy29, idle_start) { self[act_time] = self[shot_tm]; }

SKL_STATE_METHOD(o_enemy29, shot_update) { work_jaws(self, args[0], 3, 2); }

SKL_STATE_METHOD(o_enemy29, shot2_update) {
    work_jaws(self, args[0], 3, 3);
    if (args[0] == 2) spit(self, 4);
}

SKL_STATE_METHOD(o_enemy29, shot3_update) {
    work_jaws(self, args[0], 5, 4);
    if (args[0] == 2) spit(self, 6);
    if (args[0] == 3) shoot_at_player(self, obj::o_blt_e_fireball, mouth(self), 3.2);
}

SKL_STATE_IMPLEMENT(o_enemy29, die_start) {
    self[unhit] = kShotsPass;
    for (Self arm : with(self, obj::idol_claw)) event_user(arm, kDie);
    explode_at(mouth(self));
    play_sound(snd::explosion_core, kHighPriority);
    fall_apart(self, {.parts = {{spr::enemy29_side, 0, offset(self, 16)},
                                {spr::enemy29_side, 0, offset(self, -16), -1},
                                {spr::enemy29_base, 0, offset(self, 0, 73)}},
                      .delay = kLastSteps});
}

SKL_STATE_IMPLEMENT(o_enemy29, die_update) {
    instance_destroy(self);
    for (const int across : {-48, 48}) explode_at(offset(self, across, -8));
    for (int below = -8; below <= 120; below += 32) {
        for (const int across : {-16, 16}) explode_at(offset(self, across, below));
    }
}

SKL_STATES(o_enemy29) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0}, .start = self[idle_start]});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {1, 2, 1}, .time = {5, 85, 90}, .update = self[shot_update]});
    anim_add(self, kShot2,
             {.event = kGroundLogic,
              .image = {1, 2, 2, 1},
              .time = {5, 35, 85, 90},
              .update = self[shot2_update]});
    anim_add(self, kShot3,
             {.event = kGroundLogic,
              .image = {1, 2, 2, 2, 1},
              .time = {5, 25, 45, 85, 90},
              .update = self[shot3_update]});
    add_die_state(self, kGroundLogic, 2, 40);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy29) {
    if (in_state(self, kWait, kDying)) return;
    if (in_state(self, kIdle) && act_time_over(self)) anim_switch(self, kAttacks[phase(self)]);
    if (!every(self, fire_time, self[fire_tm])) return;
    for (const int side : {-1, 1})
        create(offset(self, 20 * side, 4), obj::o_blt_e_floor_bomb)[init](-side, kBombFloor);
}

SKL_DEATH(o_enemy29) {
    anim_switch(self, kDying);
    instance_destroy(obj::o_bullet_e);
    report_to_stage(self);
}

SKL_HURT(o_enemy29) {
    if (!self[checkhp]()) return;
    self[shot_tm] -= kHastePerPhase;
    self[fire_tm] -= kHastePerPhase;
}

SKL_EVENT(o_enemy29, Draw_0) {
    draw_self_flashing(self);
    const int steps = kPulseSteps[phase(self)];
    const Num frame = num_time(3 * steps, steps);
    for (const int side : {1, -1})
        draw_spr(self, spr::enemy29_side, frame, self[x] + 16 * side, self[y], side);
    draw_sprite(self, spr::enemy29_base, 0, self[x], self[y] + 73);
}

}  // namespace game
