// The hourglass. It can be hurt only while it is whole; then it parts into two ghosts that drift out and
// back. A moth comes out wherever it parts, turns or joins.
#include "game/objects/bosses/stage05/clockwork.h"

namespace game {
namespace {

const Var idle_tm{"idle_tm"};  // how long it stays whole
const Var dis{"dis"};          // how far each ghost drifts; dx is how far it is now

constexpr double kDriftSpeed = 0.5;
constexpr double kGhostOpacity = 0.6;

// How it turns on its pedestal until it faces the viewer.
constexpr int kDegreesTurned = 270;
constexpr double kWidthEdgeOn = 0.15;

void release_moth(Self self, Num across = 0) { create(offset(self, across), obj::moth); }

void stay_whole(Self self) {
    if (!act_time_over(self)) return;
    self[unhit] = kShotsPass;
    release_moth(self);
    self[dx] = 0;
    anim_switch_keep(self, kMove);
}

void drift_apart(Self self) {
    self[dx] += kDriftSpeed;
    if (self[dx] < self[dis]) return;
    for (int side : {-1, 1}) release_moth(self, side * self[dx]);
    anim_switch_keep(self, kMove2);
}

void drift_together(Self self) {
    self[dx] -= kDriftSpeed;
    if (self[dx] > 0) return;
    self[unhit] = kShotsHurt;
    self[act_time] = self[idle_tm];
    release_moth(self);
    anim_switch_keep(self, kIdle);
}

}  // namespace

SKL_EVENT(o_enemy41, Create_0) {
    set_up_clockwork(self, per_player(360));
    self[met] = 1;
    self[unhit] = kShotsHurt;
    self[idle_tm] = 70;
    self[act_time] = self[idle_tm];
    self[dis] = 64;
}

SKL_STATES(o_enemy41) {
    for (State state : {kIdle, kMove, kMove2})
        anim_add(self, state, {.event = kAirLogic, .image = {0, 1, 2, 1}, .time = evenly(4, 4)});
    anim_switch(self, kIdle);
}

SKL_AIR_LOGIC(o_enemy41) {
    if (in_state(self, kIdle)) {
        stay_whole(self);
    } else if (in_state(self, kMove)) {
        drift_apart(self);
    } else {
        drift_together(self);
    }
}

SKL_DEATH(o_enemy41) {
    reported_death(self);
    fall_apart(self, {.drops = true});
}

SKL_EVENT(o_enemy41, Draw_0) {
    if (in_state(self, kIdle)) {
        const Num still_to_turn = 1 - share_out(self);
        const Num turned = kDegreesTurned * (1 - still_to_turn * still_to_turn);
        return draw_coming_out(self, max(abs(dsin(turned)), kWidthEdgeOn), 1);
    }
    for (int side : {1, -1}) {
        draw_sprite_ext(self, self[sprite_index], self[image_index], self[x] + side * self[dx], self[y], 1, 1,
                        0, c_white, kGhostOpacity);
    }
}

}  // namespace game
