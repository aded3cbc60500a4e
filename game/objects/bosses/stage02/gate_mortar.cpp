// One of the mortars that shield the gate's core. The stage starts the fight by switching them to kIdle;
// their room gives each its first pause, act_time, and in bspd the range of its shells' speed. o_enemy13a
// shows other frames.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var shot_start{"shot_start"}, shot_update{"shot_update"};

void add_states(Self self, int resting_frame) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {resting_frame}});
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {resting_frame}});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {resting_frame + 1},
              .time = {10},
              .start = self[shot_start],
              .update = self[shot_update]});
    anim_switch(self, kWait);
}

}  // namespace

SKL_EVENT(o_enemy13, Create_0) {
    event_inherited(self);
    self[hp] = per_player(450);
    self[boss] = 1;
    wake_covered(self);
    self[shot_tm] = 150;
}

SKL_STATE_IMPLEMENT(o_enemy13, shot_start) {
    const Val shell = create(self[x] - 12, self[y], obj::o_blt_e_mortar);
    shell[init](random_range(self[bspd][0], self[bspd][1]));
}

SKL_STATE_IMPLEMENT(o_enemy13, shot_update) {
    self[act_time] = self[shot_tm];
    anim_switch(self, kIdle);
}

SKL_STATES(o_enemy13) { add_states(self, 0); }

SKL_STATES(o_enemy13a) { add_states(self, 1); }

SKL_GROUND_LOGIC(o_enemy13) {
    if (in_state(self, kIdle) && act_time_over(self)) anim_switch(self, kShot);
}

SKL_DEATH(o_enemy13) {
    blow_up(self, self[x] - 8, self[y]);
    for (Self shielded : with(self, obj::gate_core)) shielded[gun_die]();
    fire_dblt(self, self[x] - 8, self[y]);
}

}  // namespace game
