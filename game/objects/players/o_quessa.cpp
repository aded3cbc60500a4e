// Quessa, who rests her gun when there is nothing to do.
#include "game/objects/players/player.h"

namespace game {
namespace {

constexpr int kStrides = 20;

void draw(Self self) {
    const Val state = self[anim];
    if (state == kJump) return draw_body(self, self[image_index], 0, 4);
    if (self[fire] != 1) return draw_self(self);
    if (state == kWalk) return draw_body(self, self[image_index] + kStrides);
    if (aim_of_state(state) && !is_walking(self)) return draw_body(self, self[image_index] + 1);
    draw_self(self);
}

constexpr MuzzleOffset kLevel{15, -25}, kUp{2, -38}, kUp45{10, -38}, kDown45{12, -15};

const Character kQuessa{
    .object = "o_quessa",
    .kind = 1,
    .hurt_sound = snd::hurt_quessa,
    .duck_mask = spr::mask_duck_quessa,
    .firing_pose_steps = 6,
    .idle_after = 90,
    .poses =
        {
            {kStand, {1}, {}, kLevel},
            {kStand2, {0}},
            {kAimUp, {3}, {}, kUp},
            {kAimUp45, {5}, {}, kUp45},
            {kAimDown, {7}, {}, kDown45},
            {kDuck, {9}, {}, {{19, -6}}},
            {kWalk, frame_range(33, 52), evenly(kStrides, 2), kLevel},
            {kWalkUp, frame_range(73, 92), evenly(kStrides, 2), kUp},
            {kWalkUp45, frame_range(93, 112), evenly(kStrides, 2), kUp45},
            {kWalkDown, frame_range(113, 132), evenly(kStrides, 2), kDown45},
            {kSlide, {11, 12}, {20, 30}},
            {kFall, {14}, {}, kLevel},
            {kFallUp, {16}, {}, kUp},
            {kFallUp45, {18}, {}, kUp45},
            {kFallDown45, {20}, {}, kDown45},
            {kFallDown, {22}, {}, {{-1, -7}}},
            {kJump, frame_range(24, 27), evenly(4, 5), {{0, -8}}},
            {kDying, {28, 29, 30, 31, 28}, evenly(5, 6)},
            {kDying2, {32}},
            {kDying3, {32}, {90}},
            {kDying4, {32}, {120}},
        },
    .draw = draw,
};

}  // namespace

SKL_FAMILY(quessa) { define_character(kQuessa); }

SKL_EVENT(o_quessa, Alarm_0) { self[fire] = 0; }

}  // namespace game
