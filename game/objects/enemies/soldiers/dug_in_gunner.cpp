// A dug-in gunner who opens fire upwards once a player has climbed well above him. He can be hit only while
// he fires, and touching him never hurts.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr State kWait2{"wait2"};

constexpr int kTriggerHeight = 96;
constexpr int kChestHeight = 8;

bool player_is_high_above(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (player[y] <= self[y] - kTriggerHeight) return true;
    }
    return false;
}

}  // namespace

SKL_EVENT(o_enemy28, Create_0) {
    event_inherited(self);
    self[hit_sfx] = snd::hit_soft;
    self[depth] = 10;
    self[mask_index] = spr::mask_cover;
    self[shot_tm] = 150;
}

SKL_STATE_METHOD(o_enemy28, shot_start) { self[unhit] = kShotsHurt; }

SKL_STATE_METHOD(o_enemy28, shot_update) {
    if (args[0] == 1) create(self[x] + 4, self[y] - 28, obj::o_blt_e_upshot)[init](random_range(35, 42));
    if (args[0] == 0) anim_switch(self, kIdle);
}

SKL_STATE_METHOD(o_enemy28, idle_start) {
    self[unhit] = kShotsPass;
    self[act_time] = self[shot_tm];
}

SKL_STATES(o_enemy28) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWait2, {.event = kGroundLogic, .image = {0, 0}, .time = {16, 32}});
    anim_add(self, kIdle,
             {.event = kGroundLogic, .image = {0, 0}, .time = {16, 32}, .start = self[idle_start]});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {1, 1, 1},
              .time = {16, 32, 40},
              .start = self[shot_start],
              .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy28) {
    if (in_state(self, kWait) && is_come(self)) {
        wake_covered(self);
        anim_switch(self, kWait2);
    } else if (in_state(self, kWait2) && player_is_high_above(self)) {
        anim_switch(self, kShot);
    } else if (in_state(self, kIdle) && every(self, act_time, self[shot_tm]) && in_view(self)) {
        anim_switch(self, kShot);
    }
}

SKL_DEATH(o_enemy28) {
    create(self[x], self[y] - kChestHeight, obj::o_eft_burst);
    instance_destroy(self);
    fire_dblt(self, self[x], self[y] - kChestHeight);
}

SKL_EVENT(o_enemy28, Draw_0) { draw_shifted(self, 0, self[anim_index] == 1 ? 1 : 0); }

}  // namespace game
