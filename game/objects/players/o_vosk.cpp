// Vosk and Tarrow, who differ only in their sprites. Upright, they are drawn as a torso on a pair of legs.
#include "game/objects/players/player.h"

namespace game {
namespace {

constexpr int kStandingLegs = 0, kFirstStride = 1, kFallingLegs = 7;
constexpr int kLastStride = 5;
constexpr int kLevelTorso = 0, kFiringTorso = 1;

// Aiming down, the torso leans over the legs.
int torso_height(Aim aim) { return aim == Aim::kDown ? 9 : aim == Aim::kDown45 ? 13 : 18; }

void draw_legs(Self self, Num frame, Num ahead = 0) {
    draw_spr(self, self[leg], frame, self[x] + ahead * self[image_xscale], self[y], self[image_xscale],
             self[image_yscale]);
}

Num aiming_frame(Self self) {
    if (in_state(self, kWalk) && self[fire] != 0) return self[fire] == 1 ? kFiringTorso : kLevelTorso;
    return self[image_index] + (self[fire] == 1);
}

void draw_upright(Self self, Aim aim) {
    int bob = 0;
    if (is_walking(self)) {
        draw_legs(self, kFirstStride + self[anim_index], self[anim_index] == kLastStride ? -2 : 0);
        bob = self[anim_index] % 3 == 0;
    } else {
        draw_legs(self, is_falling(self) ? kFallingLegs : kStandingLegs);
    }
    draw_body(self, aiming_frame(self), 0, bob - torso_height(aim));
}

void draw(Self self) {
    const Val state = self[anim];
    if (state == kDuck) return draw_body(self, aiming_frame(self), 2, 0);
    if (const auto aim = aim_of_state(state)) return draw_upright(self, *aim);
    if (state == kJump) return draw_body(self, self[image_index], 0, 3);
    if (state == kDying) return draw_body(self, self[image_index], 0, 2);
    if (is_any_of(state, kDying2, kDying3, kDying4)) return draw_body(self, self[image_index], 0, 1);
    draw_self(self);
}

constexpr MuzzleOffset kLevel{14, -22}, kUp{1, -40}, kUp45{9, -35}, kDown45{9, -14};

const Character kVosk{
    .object = "o_vosk",
    .kind = 0,
    .hurt_sound = snd::hurt_vosk,
    .duck_mask = spr::mask_duck_vosk,
    .firing_pose_steps = 2,
    .legs = spr::vosk_legs,
    .poses =
        {
            {kStand, {0}, {}, kLevel},
            {kAimUp, {3}, {}, kUp},
            {kAimUp45, {5}, {}, kUp45},
            {kAimDown, {7}, {}, kDown45},
            {kDuck, {16}, {}, {{20, -8}}},
            {kWalk, {0, 1, 1, 0, 2, 2}, evenly(6, 8), kLevel},
            {kWalkUp, {3, 3, 3, 3, 3, 3}, evenly(6, 8), kUp},
            {kWalkUp45, {5, 5, 5, 5, 5, 5}, evenly(6, 8), kUp45},
            {kWalkDown, {7, 7, 7, 7, 7, 7}, evenly(6, 8), kDown45},
            {kSlide, {18, 19}, {20, 30}},
            {kFall, {0}, {}, kLevel},
            {kFallUp, {3}, {}, kUp},
            {kFallUp45, {5}, {}, kUp45},
            {kFallDown45, {7}, {}, kDown45},
            {kFallDown, {9}, {}, {{2, -10}}},
            {kJump, frame_range(20, 23), evenly(4, 5), {{0, -8}}},
            {kDying, {11, 12, 13, 14, 11}, evenly(5, 6)},
            {kDying2, {15}},
            {kDying3, {15}, {80}},
            {kDying4, {15}, {110}},
        },
    .draw = draw,
};

}  // namespace

SKL_FAMILY(vosk) { define_character(kVosk); }

SKL_EVENT(o_tarrow, Create_0) {
    event_inherited(self);
    self[leg] = spr::tarrow_legs;
}

}  // namespace game
