// A mortar that bars the way in stage 3. It rests, then throws a fountain of shells to the left.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr int kShells = 18;
constexpr int kHeights = 6, kSpeedPerHeight = 2;
constexpr int kDeathLinks = 10;

void throw_shell(Self self) {
    const Val shell = create(offset(self, -7, -38), obj::o_blt_e_lob);
    const Num height = self[count] % kHeights;
    shell[init](-1, -kSpeedPerHeight * height - random(kSpeedPerHeight));
    self[count] += 1;
    if (self[count] >= kShells) anim_switch(self, kIdle);
}

}  // namespace

SKL_EVENT(o_enemy19, Create_0) {
    event_inherited(self);
    self[depth] = 9;
    self[boss] = 1;
    self[hp] = 800;
    self[shot_tm] = 18;
    self[visible] = true;
}

SKL_STATE_METHOD(o_enemy19, idle_update) { anim_switch(self, kShot); }

SKL_STATE_METHOD(o_enemy19, shot_start) {
    self[count] = 0;
    self[act_time] = self[shot_tm];
}

SKL_SHARED_STATE_METHOD(o_enemy19, die_start, begin_explosion_chain);

SKL_STATE_IMPLEMENT(o_enemy19, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks)) return;
    instance_destroy(self);
    create(offset(self), obj::o_eft_lobber_wreck);
    fall_apart(self);
    report_to_stage(self);
}

SKL_STATES(o_enemy19) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0}, .time = {100}, .update = self[idle_update]});
    anim_add(self, kShot, {.event = kGroundLogic, .image = {1}, .start = self[shot_start]});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy19) {
    if (in_state(self, kWait) && is_come(self)) {
        wake(self);
        anim_switch(self, kIdle);
    } else if (in_state(self, kShot) && act_time_over(self)) {
        throw_shell(self);  // act_time stays run out, so one follows in every step
    }
}

SKL_DEATH(o_enemy19) {
    anim_switch(self, kDying);
    fire_dblt(self, self[x], self[y] - 20);
}

}  // namespace game
