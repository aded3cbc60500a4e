// A gun emplacement: fires fast shells to the left, and dies in a chain of explosions.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kEntryMargin = 24;
constexpr int kFurtherExplosions = 5;

}  // namespace

SKL_EVENT(o_enemy04, Create_0) {
    event_inherited(self);
    self[depth] = 7;
    self[hp] = 160;
    self[bspd] = 4;
}

SKL_STATE_METHOD(o_enemy04, up_update) {
    self[unhit] = kShotsHurt;
    anim_switch(self, kShot);
}

SKL_STATE_METHOD(o_enemy04, shot_update) {
    if (in_view(self)) fire(self, {self[x] - 14, self[y] - 28}, 180, obj::o_blt_e_fast);
}

SKL_SHARED_STATE_METHOD(o_enemy04, die_start, begin_explosion_chain);

SKL_STATE_IMPLEMENT(o_enemy04, die_update) {
    if (continue_explosion_chain(self, kFurtherExplosions)) instance_destroy(self);
}

SKL_STATES(o_enemy04) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kUp, {.event = kGroundLogic, .image = {0}, .time = {5}, .update = self[up_update]});
    anim_add(self, kShot, {.event = kGroundLogic, .image = {1}, .time = {80}, .update = self[shot_update]});
    add_die_state(self, kAirLogic, 1, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy04) {
    if (!in_state(self, kWait) || self[x] > cam_x() + kViewWidth - kEntryMargin) return;
    self[undmg] = 0;
    wake_covered(self);
    anim_switch(self, kUp);
}

SKL_DEATH(o_enemy04) {
    anim_switch(self, kDying);
    fire_dblt(self, self[x], self[y] - 24);
}

}  // namespace game
