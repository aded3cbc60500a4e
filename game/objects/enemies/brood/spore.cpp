// What a puffball lets out. It drifts away from its floor or ceiling, darts after one player, and then leaves
// in a straight line.
#include "game/objects/enemies/brood/brood.h"
#include "game/objects/enemies/flyer.h"

namespace game {
namespace {

constexpr int kDriftSteps = 60, kHuntSteps = 300;
constexpr double kDriftSpeed = 0.7, kHuntSpeed = 2;

void begin_hunt(Self self) {
    self[act_time] = kHuntSteps;
    self[speed] = kHuntSpeed;
    self[tag] = nearest_player(self);
    anim_switch(self, kFly);
}

}  // namespace

SKL_EVENT(o_enemy74, Create_0) {
    event_inherited(self);
    self[y] += 1;
    wake(self);
    self[speed] = kDriftSpeed;
    self[dir_spd] = 3;
    self[direction] = random_inward_direction(self);
    self[act_time] = kDriftSteps;
}

SKL_STATES(o_enemy74) {
    for (const State state : {kCome, kFly, kLeave})
        anim_add(self, state, {.event = kAirLogic, .image = {0, 1, 2, 1}, .time = evenly(4, 10)});
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy74) {
    if (in_state(self, kCome)) {
        if (act_time_over(self)) begin_hunt(self);
    } else if (in_state(self, kLeave)) {
        if (!in_view(self)) instance_destroy(self);
    } else if (act_time_over(self)) {
        anim_switch(self, kLeave);
    } else {
        self[direction] = turn_to_quarry(self, self[direction]);
        face_quarry(self);
    }
}

SKL_SHARED_DEATH(o_enemy74, machine_death);

}  // namespace game
