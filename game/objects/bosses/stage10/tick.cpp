// A tick, as the Mother Lode lays them. It paces its ledge, and once in its life swings down through it.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kSwingDepth = 12;
constexpr int kMiddle = 4;

}  // namespace

SKL_EVENT(o_enemy68, Create_0) {
    event_inherited(self);
    self[y] += 1;
    set_mask(self, self[sprite_index]);
    wake(self);
    self[hp] = 15;
    self[act_time] = random_range(-60, 60) + 180;
    self[walk_spd] = 1.2;
}

SKL_STATE_METHOD(o_enemy68, down_update) {
    if (args[0] == 1) self[y] += kSwingDepth;
    if (args[0] == 0) anim_switch(self, kFall);
}

SKL_STATES(o_enemy68) {
    anim_add(self, kFall, {.event = kAirLogic, .image = {0}});
    anim_add(self, kMove, {.event = kGroundLogic, .image = {1, 2}, .time = evenly(2, 10)});
    anim_add(self, kDown,
             {.event = kAirLogic, .image = {3, 4, 5}, .time = evenly(3, 8), .update = self[down_update]});
    anim_switch(self, kFall);
}

SKL_GROUND_LOGIC(o_enemy68) {
    if (!pos_land(self, self[image_xscale])) self[image_xscale] *= -1;
    self[xspd] = self[image_xscale] * self[walk_spd];
    move_x(self);
    if (self[act_time] > 0 && act_time_over(self)) anim_switch(self, kDown);
    if (!in_view(self)) instance_destroy(self);
}

SKL_AIR_LOGIC(o_enemy68) {
    if (!in_state(self, kFall)) return;
    apply_gravity(self);
    if (move_y(self)) {
        view_dir(self);
        anim_switch(self, kMove);
    } else if (self[bbox_top] > room_height()) {
        instance_destroy(self);
    }
}

SKL_DEATH(o_enemy68) {
    blow_up(self, self[x], self[y] - kMiddle);
    fire_dblt(self, self[x], self[y] - kMiddle);
}

}  // namespace game
