// A picker climbs up and down its stalk, and fires two aimed shots at a time from the side that it works on.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

constexpr State kClimb{"climb"};

constexpr int kStroke = 32;  // up and down from its place
constexpr int kFirstShot = 120, kWithinPair = 20, kBetweenPairs = 100;

// It faces the stalk, with its back to the players.
constexpr int kGunReach = -14, kMiddle = -8;

void shoot_in_pairs(Self self) {
    if (!act_time_over(self)) return;
    if (nearest_player(self))
        fire_rifle(self, muzzle(self, kGunReach, 0), get_near_player_dir(self[x], self[y]));
    self[act_time] = self[step] == 0 ? kWithinPair : kBetweenPairs;
    self[step] = 1 - self[step];
}

}  // namespace

SKL_EVENT(o_enkyr24, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = 90;
    self[yspd] = 0.5;
    self[step] = 0;
    self[bspd] = 3.5;
}

SKL_STATES(o_enkyr24) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kClimb, {.event = kGroundLogic, .image = {0, 1}, .time = evenly(2, 20)});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr24) {
    if (in_state(self, kWait)) {
        if (!is_come(self)) return;
        wake(self);
        self[act_time] = kFirstShot;
        return anim_switch(self, kClimb);
    }
    shoot_in_pairs(self);
    if (abs(self[y] - self[ystart]) > kStroke) self[yspd] *= -1;
    self[y] += self[yspd];
}

SKL_DEATH(o_enkyr24) {
    const Point middle = muzzle(self, kMiddle, 0);
    blow_up(self, middle.x, middle.y);
    fire_dblt(self, middle.x, middle.y);
}

// It stretches with every other pull.
SKL_EVENT(o_enkyr24, Draw_0) { draw_shifted(self, 0, self[image_index] * 3); }

}  // namespace game
