// A cannon under the deck: it rises when a player has come down to its level, and fires fast shots to the
// left, high enough to duck.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kTriggerHeight = 4;
constexpr int kBlastHeight = 12;

bool player_has_come_down(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (player[y] > self[y] - kTriggerHeight) return true;
    }
    return false;
}

void shoot(Self self) {
    if (in_view(self)) fire(self, {self[x] - 15, self[y] - 17}, 180, obj::o_blt_e_fast);
}

}  // namespace

SKL_EVENT(o_enemy52, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[hp] = 120;
    self[bspd] = 4;
}

SKL_STATE_METHOD(o_enemy52, up_update) {
    set_exposed(self, true);
    shoot(self);
    anim_switch(self, kShot);
}

SKL_STATE_METHOD(o_enemy52, shot_update) { shoot(self); }

SKL_STATES(o_enemy52) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kUp, {.event = kGroundLogic, .image = {0}, .time = {15}, .update = self[up_update]});
    anim_add(self, kShot, {.event = kGroundLogic, .image = {1}, .time = {50}, .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy52) {
    if (!in_state(self, kWait) || !is_come(self) || !player_has_come_down(self)) return;
    wake_covered(self);
    anim_switch(self, kUp);
}

SKL_DEATH(o_enemy52) {
    blow_up(self, self[x], self[y] - kBlastHeight);
    create(self[x], self[y], obj::o_eft_cannon_wreck);
    fire_dblt(self, self[x], self[y] - kBlastHeight);
}

}  // namespace game
