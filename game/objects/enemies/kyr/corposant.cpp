// A corposant, a globe of captive lightning, drifts after the nearest player through anything in its way.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr int kReach = 6;  // so near to the player's feet it rests
constexpr int kMiddleHeight = 15;

}  // namespace

SKL_EVENT(o_enkyr21, Create_0) {
    event_inherited(self);
    self[hp] = 50;
    self[fly_spd] = 0.7;
}

SKL_STATES(o_enkyr21) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly, {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, 8)});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr21) {
    if (in_state(self, kWait)) {
        if (wakes_up(self)) anim_switch(self, kFly);
        return;
    }
    const Val quarry = nearest_player(self);
    if (!quarry) return;
    player_dir(self);
    if (point_distance(self[x], self[y], quarry[x], quarry[y]) < kReach) return;
    const Num heading = point_direction(self[x], self[y], quarry[x], quarry[y]);
    self[x] += lengthdir_x(self[fly_spd], heading);
    self[y] += lengthdir_y(self[fly_spd], heading);
}

SKL_DEATH(o_enkyr21) { machine_death_above(self, kMiddleHeight); }

}  // namespace game
