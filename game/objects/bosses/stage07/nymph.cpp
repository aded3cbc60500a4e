// What hatches in mid-air from the dragonfly's eggs. It drifts down, and runs across the view and out of it.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kTurnMargin = 8;
constexpr double kDrift = 0.8;
constexpr int kChestHeight = 8;
constexpr int kWingedFrames = 3;  // where those with wings begin

}  // namespace

SKL_EVENT(o_enemy54, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_cover);
    self[y] += 1;
    self[hp] = 30;
    wake(self);
    self[min_x] = cam_x() + kTurnMargin;
    self[max_x] = cam_x() + kViewWidth - kTurnMargin;
    self[walk_spd] = 1.6;
}

// facing, vertical speed
SKL_IMPLEMENT(o_enemy54, Create_0, init) {
    self[image_xscale] = args[0];
    self[yspd] = args[1];
}

SKL_STATE_METHOD(o_enemy54, walk_start) {
    view_dir(self);
    self[xspd] = self[image_xscale] * self[walk_spd];
}

SKL_STATES(o_enemy54) {
    const std::vector<Num> scamper{0, 1, 2, 1};
    anim_add(self, kCome, {.event = kAirLogic, .image = scamper, .time = evenly(4, 5)});
    anim_add(self, kWalk,
             {.event = kGroundLogic, .image = scamper, .time = evenly(4, 5), .start = self[walk_start]});
    anim_switch(self, kCome);
}

SKL_GROUND_LOGIC(o_enemy54) {
    move_x(self);
    if (!in_view(self)) instance_destroy(self);
}

SKL_AIR_LOGIC(o_enemy54) {
    self[x] += self[image_xscale] * kDrift;
    if (self[image_xscale] > 0 ? self[x] >= self[max_x] : self[x] <= self[min_x]) self[image_xscale] *= -1;
    apply_gravity(self);
    if (move_y(self)) anim_switch_keep(self, kWalk, true);
}

// It keeps its height where its ledge ends, so it needs wings there too.
SKL_EVENT(o_enemy54, Draw_0) {
    const Num frame = self[image_index];
    if (!on_land(self)) self[image_index] += kWingedFrames;
    event_inherited(self);
    self[image_index] = frame;
}

SKL_DEATH(o_enemy54) { machine_death_above(self, kChestHeight); }

}  // namespace game
