// A flying manta that dashes ahead, throws three balls at once, and hovers while it turns to the nearest
// player.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

const Var fly_update{"fly_update"}, idle_update{"idle_update"};

constexpr int kExitMargin = 80;
constexpr int kMiddleHeight = 10;

void throw_volley(Self self) {
    if (!in_view(self)) return;
    play_sound(snd::kyr_shot, kHighPriority);
    for (const double pace : {0.6, 1.3, 2.0})
        create(muzzle(self, -2, -16), obj::o_blt_kyr_throw)[init](self[image_xscale] * pace);
}

}  // namespace

SKL_EVENT(o_enkyr13, Create_0) {
    event_inherited(self);
    self[hp] = 60;
    self[fly_spd] = 2;
}

SKL_STATE_IMPLEMENT(o_enkyr13, fly_update) {
    if (args[0] != 0) return;
    throw_volley(self);
    anim_switch(self, kIdle);
}

SKL_STATE_IMPLEMENT(o_enkyr13, idle_update) {
    if (args[0] == 0) anim_switch(self, kFly);
}

SKL_STATES(o_enkyr13) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly, {.event = kAirLogic, .image = {1, 2}, .time = {8, 20}, .update = self[fly_update]});
    anim_add(self, kIdle,
             {.event = kAirLogic, .image = {1, 0}, .time = {10, 30}, .update = self[idle_update]});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr13) {
    if (in_state(self, kWait)) {
        if (wakes_up(self)) anim_switch(self, kFly);
        return;
    }
    if (in_state(self, kFly)) {
        self[x] += self[image_xscale] * self[fly_spd];
    } else {
        player_dir(self);
    }
    if (is_past_edges(self, kExitMargin)) instance_destroy(self);
}

SKL_DEATH(o_enkyr13) { machine_death_above(self, kMiddleHeight); }

}  // namespace game
