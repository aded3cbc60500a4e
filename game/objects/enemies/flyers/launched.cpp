// Flyers that their creator launches with init(dir, spd). The sea angel turns on a player once, after half a
// second; the torpedo is tougher and never turns.
#include "game/objects/enemies/flyer.h"

namespace game {
namespace {

constexpr double kAttackSpeed = 1.5;
constexpr int kAngelRange = 32;  // beyond the view

void set_course(SKL_METHOD_PARAMETERS) {
    self[dir] = args[0];
    self[spd] = args[1];
}

void fly_within(Self self, Num beyond_view) {
    fly_on(self);
    if (!in_view(self, -beyond_view)) instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_enemy55, Create_0) {
    event_inherited(self);
    wake(self);
    self[spd] = 0.8;
    self[act_time] = 30;
}

SKL_SHARED_METHOD(o_enemy55, Create_0, init, set_course);

SKL_STATES(o_enemy55) {
    for (const State state : {kCome, kFly})
        anim_add(self, state, {.event = kAirLogic, .image = {0, 1}, .time = {5, 10}});
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy55) {
    if (in_state(self, kCome) && act_time_over(self)) {
        self[dir] = get_near_player_dir(self[x], self[y]);
        self[spd] = kAttackSpeed;
        anim_switch_keep(self, kFly);
    }
    fly_within(self, kAngelRange);
}

SKL_SHARED_DEATH(o_enemy55, machine_death);

SKL_EVENT(o_enemy55a, Create_0) {
    event_inherited(self);
    wake(self);
    self[hp] = 80;
}

SKL_SHARED_METHOD(o_enemy55a, Create_0, init, set_course);

SKL_STATES(o_enemy55a) {
    anim_add(self, kFly, {.event = kAirLogic, .image = {0, 1}, .time = {4, 8}});
    anim_switch(self, kFly);
}

SKL_AIR_LOGIC(o_enemy55a) { fly_within(self, 0); }

SKL_SHARED_DEATH(o_enemy55a, machine_death);

}  // namespace game
