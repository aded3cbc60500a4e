// One of the mortars that shield o_enemy14. The stage starts the fight by switching them to "idle"; their
// room gives each its first pause, act_time, and in bspd the range of its shells' speed. o_enemy13a shows
// other frames.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var shot_start{"shot_start"}, shot_update{"shot_update"};

void add_states(Self self, int resting_frame) {
    anim_add(self, "wait", {.event = 2, .image = {resting_frame}});
    anim_add(self, "idle", {.event = 2, .image = {resting_frame}});
    anim_add(self, "shot",
             {.event = 2,
              .image = {resting_frame + 1},
              .time = {10},
              .start = self[shot_start],
              .update = self[shot_update]});
    anim_switch(self, "wait");
}

}  // namespace

SKL_EVENT(o_enemy13, Create_0) {
    event_inherited(self);
    self[hp] = per_player(450);
    self[boss] = 1;
    wake_covered(self);
    self[shot_tm] = 150;
}

SKL_IMPLEMENT(o_enemy13, Other_10, shot_start) {
    const Val shell = create(self[x] - 12, self[y], obj::o_blt_e_mortar);
    shell[init](random_range(self[bspd][0], self[bspd][1]));
}

SKL_IMPLEMENT(o_enemy13, Other_10, shot_update) {
    self[act_time] = self[shot_tm];
    anim_switch(self, "idle");
}

SKL_EVENT(o_enemy13, Other_11) { add_states(self, 0); }

SKL_EVENT(o_enemy13a, Other_11) { add_states(self, 1); }

SKL_EVENT(o_enemy13, Other_12) {
    if (self[anim] == "idle" && act_time_over(self)) anim_switch(self, "shot");
}

SKL_EVENT(o_enemy13, Other_14) {
    blow_up(self, self[x] - 8, self[y]);
    for (Self shielded : with(self, obj::o_enemy14)) shielded[gun_die]();
    fire_dblt(self, self[x] - 8, self[y]);
}

}  // namespace game
