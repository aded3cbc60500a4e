// The spore organ (o_enkyr40), which ends stage 4 of KYR world. It stands, sends balls rolling over the
// floor, and can be hurt only while it is open. Every so many hits it answers with a volley.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var body{"body"};        // its harmful part
const Var maxstep{"maxstep"};  // the hits that it takes between two volleys
const Var idle_update{"idle_update"};

enum Beat { kCycleEnds, kParting, kParted, kClosing };

constexpr int kDeathLinks = 20;

void explode_on_pipes(Self self) { explode_within(offset(self, 0, -32), offset(self, 40, 32)); }

}  // namespace

SKL_EVENT(o_enkyr40, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[boss] = 1;
    self[hp] = per_player(2500);
    self[body] = create(offset(self, 0, 40), obj::o_blt_kyr_base);
    self[body][depth] = self[depth] + 1;
    self[step] = 0;
    self[act_time] = 150;
    self[shot_tm] = 120;
    self[undmg] = 0;
    self[visible] = true;
    self[bspd] = 4;
    begin_phases(self, per_player(800));
    self[maxstep] = 20;
}

SKL_IMPLEMENT(o_enkyr40, Create_0, checkhp) {
    result = phase_completed(self);
    if (!result) return;
    self[bspd] += 0.3;
    self[shot_tm] -= 20;
    self[maxstep] -= 2;
}

SKL_STATE_IMPLEMENT(o_enkyr40, idle_update) {
    if (args[0] == kParted) self[unhit] = kShotsHurt;
    if (args[0] == kClosing) self[unhit] = kShotsPass;
    if (args[0] != kCycleEnds) return;
    const Point pipes = offset(self, -8, -46);
    const Num aim = get_near_player_dir(pipes.x, pipes.y);
    shoot_fan(obj::o_blt_kyr_arrow, pipes, {aim, 3, 20, 2}, 5);
}

SKL_STATE_IMPLEMENT(o_enkyr40, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_pipes(self);
    leave_picture(self[body]);
    instance_destroy(self[body]);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr40, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_pipes)) return;
    instance_destroy(self);
    report_to_stage(self);
    play_final_blast(self);
}

SKL_STATES(o_enkyr40) {
    anim_add(self, kIdle,
             {.event = kGroundLogic,
              .image = {0, 1, 2, 1},
              .time = {140, 145, 295, 300},
              .update = self[idle_update]});
    add_die_state(self, kAirLogic, 2, kLinkSteps);
    anim_switch(self, kIdle);
}

SKL_GROUND_LOGIC(o_enkyr40) {
    if (every(self, act_time, self[shot_tm])) create(offset(self, -60, 40), obj::o_blt_kyr_roller);
}

SKL_DEATH(o_enkyr40) { anim_switch(self, kDying); }

SKL_HURT(o_enkyr40) {
    self[checkhp]();
    self[step] += 1;
    if (self[step] < self[maxstep]) return;
    self[step] = 0;
    play_sound(snd::kyr_shot, kHighPriority);
    const Point mouth = offset(self, -12, -9);
    shoot_fan(obj::o_blt_kyr_aimed, mouth, {get_near_player_dir(mouth.x, mouth.y), 5, 25}, self[bspd]);
}

}  // namespace game
