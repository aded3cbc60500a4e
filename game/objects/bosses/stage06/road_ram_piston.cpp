// The road ram's piston: it jolts as a warning, shoots out across the whole view and slides back. Only its
// head hurts.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var bx{"bx"};  // where it rests

constexpr State kPush{"push"}, kPush2{"push2"}, kPush3{"push3"};  // jolted, going out, coming back

constexpr int kJolt = 4;
constexpr int kViewMargin = 16;
constexpr int kSlowerBack = 2;
constexpr int kRodLength = 22;  // of a piece

}  // namespace

SKL_EVENT(o_enemy45b, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[undmg] = 0;
    self[visible] = true;
    self[boss] = 1;
    self[spd] = 4;
}

SKL_STATE_METHOD(o_enemy45b, idle_start) {
    self[bx] = self[x];
    self[unhit] = kShotsPass;
}

SKL_STATE_METHOD(o_enemy45b, idle_update) {
    self[x] -= kJolt;
    self[unhit] = kShotsAbsorbed;
    anim_switch(self, kPush);
}

SKL_STATE_METHOD(o_enemy45b, push_update) { anim_switch(self, kPush2); }

SKL_STATES(o_enemy45b) {
    anim_add(self, kCome, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kGroundLogic,
              .image = {0},
              .time = {150},
              .start = self[idle_start],
              .update = self[idle_update]});
    anim_add(self, kPush, {.event = kGroundLogic, .image = {0}, .time = {30}, .update = self[push_update]});
    anim_add(self, kPush2, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kPush3, {.event = kGroundLogic, .image = {0}});
    anim_switch(self, kCome);
}

SKL_GROUND_LOGIC(o_enemy45b) {
    if (in_state(self, kPush2)) {
        self[x] -= self[spd];
        if (self[x] <= cam_x() + kViewMargin) anim_switch(self, kPush3);
    } else if (in_state(self, kPush3)) {
        self[x] += self[spd] - kSlowerBack;
        if (self[x] < self[bx]) return;
        self[x] = self[bx];
        anim_switch(self, kIdle);
    }
}

// Wherever it is, it drops at once, in lengths of its rod.
SKL_DEATH(o_enemy45b) {
    std::vector<Picture> rod;
    if (!in_state(self, kCome)) {
        for (Num from = self[x] + 1; from < self[bx]; from += kRodLength)
            rod.push_back({spr::enemy45b_rod, 0, {from, self[y]}, min(kRodLength, self[bx] - from)});
    }
    instance_destroy(self);
    fall_apart(self, {.parts = rod});
}

SKL_EVENT(o_enemy45b, Draw_0) {
    draw_self(self);
    if (in_state(self, kCome)) return;
    for (Num column = self[x] + 1; column <= self[bx]; column += 1) {
        draw_sprite(self, spr::enemy45b_rod, 0, column, self[y]);
    }
}

}  // namespace game
