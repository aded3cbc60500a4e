// The gunners of the great frame, which fire single aimed shots: o_enemy23 patrols a rail, and o_enemy25 sits
// in a socket.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

void set_up_gunner(Self self, Num hit_points, Num pause, Num bullet_speed) {
    event_inherited(self);
    self[boss] = 1;
    self[y] += 1;
    self[hp] = hit_points;
    wake(self);
    self[shot_tm] = pause;
    self[act_time] = pause;
    self[bspd] = bullet_speed;
}

void pulse(Self self, State state) {
    anim_add(self, state, {.event = kGroundLogic, .image = {0, 1, 2, 1}, .time = evenly(4, 6)});
    anim_switch(self, state);
}

void keep_firing(Self self) {
    if (every(self, act_time, self[shot_tm]))
        shoot_at_player(self, obj::o_blt_e_aimed, offset(self), self[bspd]);
}

}  // namespace

SKL_EVENT(o_enemy23, Create_0) { set_up_gunner(self, 700, 200, 2.4); }

SKL_IMPLEMENT(o_enemy23, Create_0, init) {
    self[xspd] = args[0] * 0.5;
    self[min_x] = args[1];
    self[max_x] = args[2];
}

SKL_STATES(o_enemy23) { pulse(self, kMove); }

SKL_GROUND_LOGIC(o_enemy23) {
    patrol(self);
    keep_firing(self);
}

SKL_SHARED_DEATH(o_enemy23, machine_death);

SKL_EVENT(o_enemy25, Create_0) { set_up_gunner(self, per_player(300), 190, 1.6); }
SKL_STATES(o_enemy25) { pulse(self, kIdle); }
SKL_SHARED_GROUND_LOGIC(o_enemy25, keep_firing);
SKL_SHARED_DEATH(o_enemy25, machine_death);

}  // namespace game
