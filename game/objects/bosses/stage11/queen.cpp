// The brood queen, curled round her last egg. She heals all the time, the faster the more she has been hurt,
// and three times she shuts her shell for a while: then every shot feeds her.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/enemies/brood/brood.h"
#include "game/objects/stages/egg_cycle.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

const Var maxhp{"maxhp"};
const Var atime{"atime"};  // steps until the next fan
const Var die{"die"};      // method of an egg

struct Phase {
    State state;
    int frame_steps;  // she heals with every frame
};

// By `step`.
constexpr Phase kPhases[] = {{kIdle, 20}, {kIdle2, 17}, {State{"idle3"}, 14}, {State{"idle4"}, 10}};

constexpr int kHealing = 2;
constexpr int kShutFrame = 4, kShutSteps = 240;
constexpr int kFanSpeed = 2;
constexpr int kDeathLinks = 16;

}  // namespace

void wake_queen(Self self) {
    switch_all(self, obj::spore_gland, kIdle);
    switch_all(self, obj::brood_queen, kIdle);
    self[alarm][1] = kFirstEggSteps;
}

SKL_EVENT(o_enemy78, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[depth] = 9;
    self[boss] = 1;
    self[maxhp] = per_player(6000);
    self[hp] = self[maxhp];
    self[maxsp] = per_player(1600);
    self[visible] = true;
    self[old_hp] = self[hp];
    self[step] = 0;
    self[shot_tm] = 660;
    self[atime] = self[shot_tm];
}

SKL_IMPLEMENT(o_enemy78, Create_0, addhp) { self[hp] = min(self[hp] + args[0], self[maxhp]); }

// By fixed thresholds, so that what she has healed must be taken off again.
SKL_IMPLEMENT(o_enemy78, Create_0, checkhp) {
    const Num threshold = self[maxhp] - (self[step] + 1) * self[maxsp];
    const bool crossed = threshold > 0 && self[old_hp] > threshold && self[hp] <= threshold;
    result = crossed;
    if (!crossed) return;
    self[old_hp] = self[hp];
    self[step] += 1;
}

SKL_EVENT(o_enemy78, Collision_o_bullet_p) {
    if (self.other()[ap] == 0 || self[unhit] == kShotsPass) return;
    if (self[unhit] == kShotsHurt) return suffer_shot(self);
    self[addhp](kHealing + self[step]);
    play_sound(snd::hit_soft, kNormalPriority);
    spend_shot(self);
}

SKL_STATE_METHOD(o_enemy78, idle_start) {
    self[unhit] = kShotsHurt;
    self[met] = 1;
}

SKL_STATE_METHOD(o_enemy78, idle_update) { self[addhp](kHealing); }

SKL_STATE_METHOD(o_enemy78, hide_start) { self[unhit] = kShotsAbsorbed; }

SKL_STATE_METHOD(o_enemy78, hide_update) {
    self[unhit] = kShotsHurt;
    anim_switch(self, kPhases[self[step].to_int()].state);
}

SKL_STATE_IMPLEMENT(o_enemy78, die_start) {
    begin_explosion_chain(self);
    fall_apart(self, {.drops = true, .delay = half_of_chain(kDeathLinks)});
}

SKL_STATE_IMPLEMENT(o_enemy78, die_update) {
    self[step] += 1;
    if (self[step] < kDeathLinks) {
        explode_on_body(self);
        play_sound(snd::explosion, kLowPriority);
        return;
    }
    instance_destroy(self);
    play_sound(snd::explosion_core, kHighPriority);
    report_to_stage(self);
}

SKL_STATES(o_enemy78) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    for (const Phase& phase : kPhases) {
        anim_add(self, phase.state,
                 {.event = kAirLogic,
                  .image = {0, 1, 0, 1, 2, 3, 2, 3},
                  .time = evenly(8, phase.frame_steps),
                  .start = phase.state == kIdle ? Val(self[idle_start]) : Val(),
                  .update = self[idle_update]});
    }
    anim_add(self, kHide,
             {.event = kAirLogic,
              .image = {kShutFrame},
              .time = {kShutSteps},
              .start = self[hide_start],
              .update = self[hide_update]});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy78) {
    if (in_state(self, kWait) || self[hp] <= 0 || !every(self, atime, self[shot_tm])) return;
    const Fan fan{.middle = random_range(200, 220), .bullets = 7, .spacing = 20};
    shoot_fan(obj::o_blt_e_spit, offset(self, 8, -8), fan, kFanSpeed);
}

SKL_HURT(o_enemy78) {
    if (self[checkhp]()) anim_switch(self, kHide);
}

SKL_DEATH(o_enemy78) {
    anim_switch(self, kDying);
    for (Self gland : with(self, obj::spore_gland)) anim_switch(gland, kDying);
    for (const int brood : {obj::spore, obj::beetle}) {
        for (Self young : with(self, brood)) event_user(young, kDie);
    }
    instance_destroy(obj::o_bullet_e);
    for (Self egg : with(self, obj::brood_egg)) egg[die]();
    report_to_stage(self);
}

}  // namespace game
