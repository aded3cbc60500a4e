// One of the four turrets under the carrier. It follows the nearest player and fires single aimed shots.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr State kLeft{"left"}, kRight{"right"};

constexpr int kMuzzleDepth = 10, kMuzzleSwing = 4;
constexpr int kDeathLinks = 5;

void follow_player(Self self) {
    const Val player = nearest_player(self);
    if (!player) return;
    if (abs(player[y] + 10 - self[y]) > abs(player[x] - self[x])) {
        anim_switch(self, kDown);
    } else {
        anim_switch(self, player[x] < self[x] ? kLeft : kRight);
    }
}

Point barrel_end(Self self) {
    if (in_state(self, kDown)) return offset(self, 0, kMuzzleDepth);
    return offset(self, in_state(self, kLeft) ? -kMuzzleSwing : kMuzzleSwing, kMuzzleDepth);
}

}  // namespace

SKL_EVENT(o_enemy05c, Create_0) {
    event_inherited(self);
    self[hp] = per_player(700);
    self[shot_tm] = 180;
    self[act_time] = 120;
    self[boss] = 1;
    self[visible] = true;
    self[met] = 1;
    self[unhit] = kShotsHurt;
    self[bspd] = 1.6;
}

SKL_IMPLEMENT(o_enemy05c, Create_0, init) { self[dx] = args[0]; }

SKL_SHARED_STATE_METHOD(o_enemy05c, die_start, begin_explosion_chain);

SKL_STATE_IMPLEMENT(o_enemy05c, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks)) return;
    if (const Val carrier = instance_find(obj::carrier, 0)) carrier[gun_die]();
    instance_destroy(self);
}

SKL_STATES(o_enemy05c) {
    anim_add(self, kDown, {.event = kAirLogic, .image = {0}});
    anim_add(self, kLeft, {.event = kAirLogic, .image = {1}});
    anim_add(self, kRight, {.event = kAirLogic, .image = {2}});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kDown);
}

SKL_AIR_LOGIC(o_enemy05c) {
    if (in_state(self, kDying)) return;
    follow_player(self);
    if (every(self, act_time, self[shot_tm]) && in_view(self)) fire_at_player(self, barrel_end(self));
}

SKL_DEATH(o_enemy05c) {
    anim_switch(self, kDying);
    fire_dblt(self, self[x], self[y] + 8);
}

}  // namespace game
