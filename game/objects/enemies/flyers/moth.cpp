// A clockwork moth. It flies in from the edge at which it waits, circles after one player for a while, and
// then leaves in a straight line.
#include "game/objects/enemies/flyer.h"

namespace game {
namespace {

constexpr int kLostBeyondView = 96;

void add_flying_state(Self self, State state, const Val& on_entry = {}) {
    anim_add(self, state,
             {.event = kAirLogic, .image = frame_range(0, 5), .time = evenly(6, 5), .start = on_entry});
}

}  // namespace

SKL_EVENT(o_enemy34, Create_0) {
    event_inherited(self);
    self[spd] = 0.8;
    self[dir_spd] = 2;
}

SKL_STATE_METHOD(o_enemy34, come_start) {
    self[act_time] = 40;
    self[dir] = entry_direction(self);
}

SKL_STATE_METHOD(o_enemy34, move_start) {
    self[act_time] = 480;
    self[spd] = 1.5;
    self[tag] = nearest_player(self);
}

SKL_STATES(o_enemy34) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    add_flying_state(self, kCome, self[come_start]);
    add_flying_state(self, kMove, self[move_start]);
    add_flying_state(self, kLeave);
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy34) {
    if (!in_state(self, kWait)) {
        if (advance_hunt(self)) self[dir] = turn_to_quarry(self, self[dir]);
        fly_on(self);
        if (!in_view(self, -kLostBeyondView)) instance_destroy(self);
    } else if (is_come(self)) {
        wake(self);
        anim_switch(self, kCome);
    }
}

SKL_SHARED_DEATH(o_enemy34, machine_death);

}  // namespace game
