// The queen's glands: one lets out spores like a puffball (o_enemy76), and one spits (o_enemy77). Shot down,
// they grow back. The stage wakes them, and only the queen's death ends them.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var maxhp{"maxhp"};
const Var idle_start{"idle_start"}, idle_update{"idle_update"};
const Var hide_start{"hide_start"}, hide_update{"hide_update"}, show_update{"show_update"};

constexpr int kAbsentSteps = 540, kRegrowthSteps = 120;
constexpr int kBlinkPeriod = 8;
constexpr int kSpitIndex = 5;

void add_states(Self self, int throb_steps) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kAirLogic,
              .image = {0, 1, 0, 1, 0, 1},
              .time = evenly(6, throb_steps),
              .start = self[idle_start],
              .update = self[idle_update]});
    anim_add(self, kHide,
             {.event = kAirLogic,
              .image = {0},
              .time = {kAbsentSteps},
              .start = self[hide_start],
              .update = self[hide_update]});
    anim_add(self, kShow,
             {.event = kAirLogic, .image = {0}, .time = {kRegrowthSteps}, .update = self[show_update]});
    anim_add(self, kDying, {.event = kAirLogic, .image = {0}, .start = self[die_start]});
    anim_switch(self, kWait);
}

}  // namespace

SKL_EVENT(o_enemy76, Create_0) {
    event_inherited(self);
    self[boss] = 1;
    self[maxhp] = per_player(70);
    self[hp] = self[maxhp];
}

SKL_INHERIT_STATE_METHODS(o_enemy76);

SKL_STATE_IMPLEMENT(o_enemy76, hide_start) {
    self[visible] = false;
    self[unhit] = kShotsPass;
    explode_at(offset(self));
    play_sound(snd::explosion, kNormalPriority);
}

SKL_STATE_IMPLEMENT(o_enemy76, hide_update) {
    self[visible] = true;
    self[hp] = self[maxhp];
    anim_switch(self, kShow);
}

SKL_STATE_IMPLEMENT(o_enemy76, show_update) { anim_switch(self, kIdle); }

SKL_STATE_IMPLEMENT(o_enemy76, die_start) { blow_up(self, self[x], self[y]); }

SKL_INHERIT_STATE_METHODS(o_enemy77);

SKL_STATE_IMPLEMENT(o_enemy77, idle_update) {
    if (args[0] != kSpitIndex) return;
    shoot(obj::o_blt_e_spit, offset(self), get_near_player_dir(self[x], self[y]), random_range(1, 3));
}

SKL_STATES(o_enemy76) { add_states(self, 30); }
SKL_STATES(o_enemy77) { add_states(self, 25); }

// Unlike a puffball, it does not wake by itself.
SKL_AIR_LOGIC(o_enemy76) {}

SKL_DEATH(o_enemy76) {
    anim_switch(self, kHide);
    fire_dblt(self, self[x], self[y]);
}

SKL_EVENT(o_enemy76, Draw_0) {
    if (!in_state(self, kShow) || less_time(kBlinkPeriod, kBlinkPeriod / 2)) event_inherited(self);
}

}  // namespace game
