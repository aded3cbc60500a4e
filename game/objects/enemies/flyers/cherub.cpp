// A cherub drifts after one player for ten seconds, and then straight out of the view. One that is summoned
// into kCome first blinks harmlessly for a second.
#include "game/objects/enemies/flyer.h"

namespace game {
namespace {

constexpr int kLostBeyondView = 64;

void begin_chase(Self self) {
    wake(self);
    self[tag] = nearest_player(self);
    self[dir] = aim_at_player(self, {self[x], self[y]}).value_or(270);
    anim_switch(self, kMove);
}

void chase(Self self) {
    if (act_time_over(self)) return anim_switch(self, kLeave);
    if (!instance_exists(self[tag])) return;
    self[dir] = next_turn(self, self[dir], get_player_dir(self[x], self[y], self[tag])).heading;
    fly_on(self);
    if (!in_view(self, -kLostBeyondView)) instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_enemy81, Create_0) {
    event_inherited(self);
    self[spd] = 0.8;
    self[dir_spd] = 3;
    self[act_time] = 600;
}

SKL_STATE_METHOD(o_enemy81, come_start) { wake_covered(self); }
SKL_STATE_METHOD(o_enemy81, come_update) { begin_chase(self); }

SKL_STATES(o_enemy81) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kCome,
             {.event = kAirLogic,
              .image = {0},
              .time = {60},
              .start = self[come_start],
              .update = self[come_update]});
    for (const State state : {kMove, kLeave})
        anim_add(self, state, {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 5)});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy81) {
    if (in_state(self, kWait)) {
        if (is_come(self)) begin_chase(self);
    } else if (in_state(self, kMove)) {
        chase(self);
    } else if (in_state(self, kLeave)) {
        fly_on(self);
        if (!in_view(self)) instance_destroy(self);
    }
}

SKL_SHARED_DEATH(o_enemy81, machine_death);

SKL_EVENT(o_enemy81, Draw_0) {
    if (!in_state(self, kCome) || less_time(8, 4)) event_inherited(self);
}

}  // namespace game
