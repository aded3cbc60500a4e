// A chandelier that is let down into the view, fires three aimed volleys and is hauled up again. Nothing
// harms it. Its place is given from the view's corner, and its creator calls sync_pos to put it there.
#include "game/objects/bosses/stage12/cathedral.h"

namespace game {
namespace {

const Var bx{"bx"}, by{"by"};

constexpr int kRaised = -24, kLowered = 20;
constexpr int kWinchSpeed = 2;
constexpr int kLampSpacing = 32, kLampDepth = 14;
constexpr int kFirstVolley = 2, kLastVolley = 4;  // positions in kShot

void fire_volley(Self self) {
    for (const int side : {-1, 0, 1}) {
        const Point lamp = offset(self, side * kLampSpacing, kLampDepth);
        fire(self, lamp, get_near_player_dir(lamp.x, lamp.y));
    }
}

}  // namespace

SKL_EVENT(o_enemy83, Create_0) {
    set_up_relic(self, 8);
    self[undmg] = 0;
    self[bspd] = 2.5;
}

SKL_IMPLEMENT(o_enemy83, Create_0, init) {
    self[bx] = args[0];
    self[by] = kRaised;
}

SKL_METHOD(o_enemy83, Create_0, sync_pos) {
    self[x] = cam_x() + self[bx];
    self[y] = cam_y() + self[by];
}

SKL_STATE_METHOD(o_enemy83, wait_update) { anim_switch(self, kCome); }

SKL_STATE_METHOD(o_enemy83, shot_update) {
    if (args[0] >= kFirstVolley && args[0] <= kLastVolley) fire_volley(self);
    if (args[0] == 0) anim_switch(self, kLeave);
}

SKL_STATES(o_enemy83) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}, .time = {40}, .update = self[wait_update]});
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kAirLogic,
              .image = {1, 2, 3, 3, 3, 2, 1},
              .time = {30, 40, 50, 60, 70, 80, 100},
              .update = self[shot_update]});
    anim_add(self, kLeave, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy83) {
    if (in_state(self, kCome)) {
        self[by] += kWinchSpeed;
        if (self[by] >= kLowered) anim_switch(self, kShot);
    } else if (in_state(self, kLeave)) {
        self[by] -= kWinchSpeed;
        if (self[by] <= kRaised) instance_destroy(self);
    }
}

}  // namespace game
