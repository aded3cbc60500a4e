// A bee flies towards the players' side of the view and bobs. It stops for two fans of shots, and turns back
// when it is near the edge ahead of it.
#include "game/objects/enemies/kyr/machine.h"

namespace game {
namespace {

enum Flight { kCruising, kFirstFan, kSecondFan };

constexpr int kBob = 10;
constexpr int kTurnMargin = 64, kLostBeyondView = 80;

void fire_fan(Self self, int spread) {
    if (!in_view(self)) return;
    play_sound(snd::kyr_shot, kHighPriority);
    for (const int side : {-1, 0, 1})
        create(self[x], self[y], obj::o_blt_kyr_aimed)[init](270 + spread * side, self[bspd]);
}

void enter_flight(Self self, int next, int duration) {
    self[step] = next;
    self[act_time] = duration;
}

void act(Self self) {
    if (self[step] == kCruising) {
        self[xspd] = 0;
        fire_fan(self, 25);
        enter_flight(self, kFirstFan, 30);
    } else if (self[step] == kFirstFan) {
        fire_fan(self, 35);
        enter_flight(self, kSecondFan, 10);
    } else if (self[step] == kSecondFan) {
        if (is_past_edge(self, self[image_xscale], -kTurnMargin)) self[image_xscale] *= -1;
        self[xspd] = self[fly_spd] * self[image_xscale];
        enter_flight(self, kCruising, 80);
    }
}

}  // namespace

SKL_EVENT(o_enkyr01, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = 20;
    self[swing_time] = 0;
    self[act_time] = 30;
    self[fly_spd] = 1.4;
    self[min_y] = self[ystart] - kBob;
    self[max_y] = self[ystart] + kBob;
    self[step] = kCruising;
    self[bspd] = 3;
}

SKL_STATES(o_enkyr01) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly, {.event = kAirLogic, .image = frame_range(0, 3), .time = evenly(4, 10)});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enkyr01) {
    if (in_state(self, kWait)) {
        if (!wakes_up(self)) return;
        self[xspd] = self[fly_spd] * self[image_xscale];
        return anim_switch(self, kFly);
    }
    if (act_time_over(self)) act(self);
    if (self[xspd] != 0) {
        self[y] = swing(self, self[min_y], self[max_y], 0, 0.2);
        self[swing_time] += 1;
        self[x] += self[xspd];
    }
    if (is_past_edges(self, kLostBeyondView)) instance_destroy(self);
}

SKL_DEATH(o_enkyr01) { machine_death_above(self, 8); }

}  // namespace game
