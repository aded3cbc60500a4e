// A bone hornet. It flies in from the edge at which it waits, or out of a lamprey's mouth, hunts one player
// for a while, and then leaves in a straight line.
#include "game/objects/enemies/flyer.h"

namespace game {

SKL_EVENT(o_enemy71, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = 30;
    self[spd] = 1.4;
    self[dir_spd] = 2;
}

SKL_STATE_METHOD(o_enemy71, come_start) {
    wake(self);
    self[act_time] = 40;
    self[dir] = entry_direction(self);
    view_dir(self);
}

SKL_STATE_METHOD(o_enemy71, move_start) {
    self[act_time] = 400;
    self[tag] = nearest_player(self);
}

SKL_STATES(o_enemy71) {
    const auto add_buzzing = [&](State state, const Val& on_entry) {
        anim_add(self, state, {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 5), .start = on_entry});
    };
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    add_buzzing(kCome, self[come_start]);
    add_buzzing(kMove, self[move_start]);
    add_buzzing(kLeave, {});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy71) {
    if (in_state(self, kWait)) {
        if (is_come(self)) anim_switch(self, kCome);
        return;
    }
    if (advance_hunt(self)) {
        self[dir] = turn_to_quarry(self, self[dir]);
        face_quarry(self);
    }
    fly_on(self);
}

SKL_SHARED_DEATH(o_enemy71, machine_death);

}  // namespace game
