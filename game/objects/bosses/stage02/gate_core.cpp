// The core in the fortress gate that ends stage 2. It stays shut and shakes stones loose until four of its
// guns are gone; then it fires fans to the left, and from half its hit points on bursts of four.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

const Var lowhp{"lowhp"};            // where the bursts begin
const Var stone_tm{"stone_tm"};      // the pause between stone drops
const Var stone_time{"stone_time"};  // steps until the next

constexpr int kGunsToOpen = 4;
constexpr int kTurnPerFan = -4;
constexpr int kStoneColumn = 32;
constexpr int kBlastSpacing = 32, kLastBlast = 4;
constexpr Point kGrating{-24, -152};  // which keeps the players out until the gate falls

void fire_fan(Self self, int number) {
    const Fan fan{.middle = 180.0 + kTurnPerFan * number, .bullets = 7, .spacing = 20, .jitter = 1};
    shoot_fan(obj::o_blt_e_aimed, offset(self, 9, 15), fan, self[bspd]);
}

void fire_burst(Self self) {
    if (!act_time_over(self)) return;
    fire_fan(self, self[step].to_int());
    start_next_pause(self);
}

void drop_stone(Num column) { create(cam_x() + kStoneColumn * (column + 0.5), 0, obj::loose_stone); }

}  // namespace

void post_sniper(Num arena_left) {
    create(arena_left + 323, 47, obj::hidden_spread_gunman)[die_event] = kSniperDied;
}

void wake_gate(Self self) {
    for (Self mortar : with(self, obj::gate_mortar)) {
        mortar[unhit] = kShotsHurt;
        anim_switch(mortar, kIdle);
    }
    switch_all(self, obj::gate_core, kGuard);
}

SKL_EVENT(o_enemy14, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[visible] = true;
    self[boss] = 1;
    self[met] = 1;
    self[hp] = per_player(2000);
    self[lowhp] = self[hp] / 2;
    self[shot_tm] = array(270, 30, 30, 30);  // the pause before each fan of a burst
    self[act_time] = self[shot_tm][0];
    self[bspd] = 2.2;
    self[step] = 0;
    self[count] = kGunsToOpen;
    self[stone_tm] = 270;
    self[stone_time] = self[stone_tm];
}

SKL_IMPLEMENT(o_enemy14, Create_0, gun_die) {
    if (self[count] <= 0) return;
    self[count] -= 1;
    if (self[count] > 0) return;
    self[unhit] = kShotsHurt;
    self[stone_tm] = 180;
    anim_switch(self, kIdle);
}

SKL_STATE_IMPLEMENT(o_enemy14, die_start) {
    self[count] = 0;  // the guns that die with it must not open it again
    fall_apart(self, {.parts = {{spr::enemy14_base, 0, offset(self, -8)}}});
    take_backdrop_along("grating", "s_gate_grating", offset(self, kGrating.x, kGrating.y), 24,
                        kBehindWrecksDepth);
    instance_destroy(instance_position(self[x] + kGrating.x + 4, self[y], obj::o_wall_t));
    self[unhit] = kShotsPass;
    explode_at(offset(self, 12, 16));
    play_sound(snd::explosion_core, kHighPriority);
}

// The blast runs into the fortress.
SKL_STATE_IMPLEMENT(o_enemy14, die_update) {
    const Num across = kBlastSpacing * (args[0] - 1);
    explode_at(offset(self, across, 0));
    explode_at(offset(self, across, kBlastSpacing));
    if (args[0] == kLastBlast) instance_destroy(self);
}

SKL_STATES(o_enemy14) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kGuard, {.event = kGroundLogic, .image = {3}});
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0, 1, 2, 1}, .time = evenly(4, 4)});
    anim_add(self, kIdle2, {.event = kGroundLogic, .image = {0, 1, 2, 1}, .time = evenly(4, 2)});
    anim_add(self, kDying,
             {.event = kGroundLogic,
              .image = {0, 0, 0, 0, 0},
              .time = evenly(5, 10),
              .start = self[die_start],
              .update = self[die_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy14) {
    if (in_state(self, kWait, kDying)) return;
    if (in_state(self, kIdle) && every(self, act_time, self[shot_tm][0])) fire_fan(self, 0);
    if (in_state(self, kIdle2)) fire_burst(self);
    if (every(self, stone_time, self[stone_tm])) {
        drop_stone(irandom(2));
        drop_stone(irandom_range(3, 5));
    }
}

SKL_DEATH(o_enemy14) {
    anim_switch(self, kDying);
    take_all_enemies_along(self);
    report_to_stage(self);
}

SKL_HURT(o_enemy14) {
    if (self[hp] > self[lowhp] || !in_state(self, kIdle)) return;
    self[step] = 0;
    anim_switch(self, kIdle2);
}

SKL_EVENT(o_enemy14, Draw_0) {
    draw_sprite(self, spr::enemy14_base, 0, self[x] - 8, self[y]);
    draw_self_flashing(self);
}

}  // namespace game
