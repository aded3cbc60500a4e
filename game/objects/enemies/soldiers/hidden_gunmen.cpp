// A gunman who lies hidden, and can be hit only while he rises for a level shot. o_enemy15 is tougher and
// quicker, fires an aimed spread, and can report his death to the stage.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

const Var shot_update{"shot_update"};

enum Phase { kHidden, kRising, kRisen, kSinking };

constexpr int kSpread = 30;
constexpr int kHighestAim = 240;

Point gun_muzzle(Self self) { return muzzle(self, 14, -10); }

// True when he has just come up.
bool rise_or_sink(Self self, Num phase) {
    if (phase == kRisen || phase == kSinking) set_exposed(self, phase == kRisen);
    return phase == kRisen;
}

void add_states(Self self, int steps_down) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {0, 1, 2, 1},
              .time = {steps_down, steps_down + 10, steps_down + 40, steps_down + 50},
              .update = self[shot_update]});
    add_common_die_state(self, 3);
    anim_switch(self, kWait);
}

}  // namespace

SKL_EVENT(o_enemy11, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[hit_sfx] = snd::hit_soft;
    set_mask(self, spr::mask_low);
    self[bspd] = 1.6;
}

SKL_STATE_IMPLEMENT(o_enemy11, shot_update) {
    if (rise_or_sink(self, args[0]) && in_view(self)) fire_ahead(self, gun_muzzle(self));
}

SKL_STATES(o_enemy11) { add_states(self, 90); }

SKL_GROUND_LOGIC(o_enemy11) {
    if (!in_state(self, kWait)) {
        if (self[anim_index] == kHidden) player_dir(self);
    } else if (is_come(self)) {
        wake_covered(self);
        view_dir(self);
        anim_switch(self, kShot);
    }
}

SKL_COMMON_DEATH(o_enemy11, death_flight);

SKL_EVENT(o_enemy15, Create_0) {
    event_inherited(self);
    self[bspd] = 1.7;
    self[hp] = 70;
    self[die_event] = 0;
}

SKL_INHERIT_STATE_METHODS(o_enemy15);

SKL_STATE_IMPLEMENT(o_enemy15, shot_update) {
    if (!rise_or_sink(self, args[0])) return;
    const Point from = gun_muzzle(self);
    if (const auto aim = aim_at_player(self, from))
        fire_three_ways(self, from, min(*aim, kHighestAim), kSpread);
}

SKL_STATES(o_enemy15) { add_states(self, 80); }

SKL_DEATH(o_enemy15) {
    event_inherited(self);
    if (self[die_event] > 0) report_to_stage(self, self[die_event]);
}

}  // namespace game
