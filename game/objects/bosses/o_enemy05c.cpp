// One of the four turrets under the carrier. It follows the nearest player and fires single aimed shots.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr int kMuzzleDepth = 10, kMuzzleSwing = 4;
constexpr int kDeathLinks = 5;

void follow_player(Self self) {
    const Val player = nearest_player(self);
    if (!player) return;
    if (abs(player[y] + 10 - self[y]) > abs(player[x] - self[x])) {
        anim_switch(self, "down");
    } else {
        anim_switch(self, player[x] < self[x] ? "left" : "right");
    }
}

Point barrel_end(Self self) {
    if (self[anim] == "down") return offset(self, 0, kMuzzleDepth);
    return offset(self, self[anim] == "left" ? -kMuzzleSwing : kMuzzleSwing, kMuzzleDepth);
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
    self[unhit] = 0;
    self[bspd] = 1.6;
}

SKL_IMPLEMENT(o_enemy05c, Create_0, init) { self[dx] = args[0]; }

SKL_SHARED_METHOD(o_enemy05c, Other_10, die_start, begin_explosion_chain);

SKL_IMPLEMENT(o_enemy05c, Other_10, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks)) return;
    if (const Val carrier = instance_find(obj::o_enemy05, 0)) carrier[gun_die]();
    instance_destroy(self);
}

SKL_EVENT(o_enemy05c, Other_11) {
    anim_add(self, "down", {.event = 3, .image = {0}});
    anim_add(self, "left", {.event = 3, .image = {1}});
    anim_add(self, "right", {.event = 3, .image = {2}});
    add_die_state(self, 3, 0, kLinkSteps);
    anim_switch(self, "down");
}

SKL_EVENT(o_enemy05c, Other_13) {
    if (self[anim] == "die") return;
    follow_player(self);
    if (every(self, act_time, self[shot_tm]) && in_view(self)) fire_at_player(self, barrel_end(self));
}

SKL_EVENT(o_enemy05c, Other_14) {
    anim_switch(self, "die");
    fire_dblt(self, self[x], self[y] + 8);
}

}  // namespace game
