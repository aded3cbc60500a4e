// A gunner under a hatch. Once a player has climbed level with him he keeps coming up for two three-way
// volleys to the side he was placed facing, and can be hit only then.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kTriggerDepth = 16;
constexpr int kSpread = 30;
constexpr int kChestHeight = 16;

bool player_has_drawn_level(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (player[y] <= self[y] + kTriggerDepth) return true;
    }
    return false;
}

void fire_volley(Self self) {
    create(muzzle(self, 13, -23), obj::o_eft_muzzle);
    const Num ahead = 90 - self[image_xscale] * 90;
    for (int side : {-1, 0, 1})
        create(muzzle(self, 13, -19), obj::o_blt_e_aimed)[init](ahead + side * kSpread, self[bspd]);
}

}  // namespace

SKL_EVENT(o_enemy48, Create_0) {
    event_inherited(self);
    self[depth] = 9;
    self[hp] = 80;
    self[bspd] = 1.8;
}

SKL_STATE_METHOD(o_enemy48, come_update) {
    if (args[0] != 0) return;
    self[unhit] = kShotsHurt;
    anim_switch(self, kShot);
}

SKL_STATE_METHOD(o_enemy48, shot_update) {
    if (args[0] == 0) {
        self[unhit] = kShotsPass;
        anim_switch(self, kGo);
    } else if (in_view(self)) {
        fire_volley(self);
    }
}

SKL_STATE_METHOD(o_enemy48, go_update) {
    self[visible] = args[0] != 2;
    if (args[0] == 0) anim_switch(self, kCome);
}

SKL_STATES(o_enemy48) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kCome,
             {.event = kGroundLogic, .image = {0, 1}, .time = {10, 20}, .update = self[come_update]});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {2, 2, 2}, .time = {10, 30, 40}, .update = self[shot_update]});
    anim_add(self, kGo,
             {.event = kGroundLogic, .image = {1, 0, 0}, .time = {10, 20, 100}, .update = self[go_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy48) {
    if (!in_state(self, kWait) || !player_has_drawn_level(self)) return;
    wake_covered(self);
    anim_switch(self, kCome);
}

SKL_DEATH(o_enemy48) { machine_death_above(self, kChestHeight); }

}  // namespace game
