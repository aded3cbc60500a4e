// A cross of four barrels on a wall, which clicks on by a notch with every burst. It leaves a wreck.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kEntryMargin = 8;
constexpr int kNotch = 30;
constexpr int kBarrelLength = 14;

}  // namespace

SKL_EVENT(o_enemy33, Create_0) {
    event_inherited(self);
    self[depth] = 9;
    self[y] += 1;
    self[hp] = 70;
    self[visible] = true;
    self[bspd] = 1.5;
}

SKL_STATE_METHOD(o_enemy33, shot_update) {
    if (!in_view(self)) return;
    for (int barrel = 0; barrel < 4; ++barrel) {
        const Num aim = kNotch * args[0] + 90 * barrel;
        fire(self, {self[x] + lengthdir_x(kBarrelLength, aim), self[y] + lengthdir_y(kBarrelLength, aim)},
             aim);
    }
}

SKL_STATE_IMPLEMENT(o_enemy33, die_start) {
    self[unhit] = kShotsPass;
    explode_at({self[x], self[y]});
    play_sound(snd::explosion, kNormalPriority);
}

SKL_STATES(o_enemy33) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kAirLogic, .image = {0, 1, 2}, .time = evenly(3, 45), .update = self[shot_update]});
    anim_add(self, kDying, {.event = kAirLogic, .image = {3}, .start = self[die_start]});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy33) {
    if (!in_state(self, kWait) || !is_come(self, kEntryMargin)) return;
    self[unhit] = kShotsHurt;
    self[met] = 1;
    anim_switch(self, kShot);
}

SKL_DEATH(o_enemy33) {
    anim_switch(self, kDying);
    fire_dblt(self, self[x], self[y]);
}

}  // namespace game
