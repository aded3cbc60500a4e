// Mirell, who carries the longest gun.
#include "game/objects/players/player.h"

namespace game {
namespace {

constexpr int kStrides = 20;

// These frames lie a pixel off in her sprite.
constexpr int kLowStride = 93, kFirstHighCorpse = 35;

void draw(Self self) {
    const Val state = self[anim];
    const Num frame = self[image_index];
    if (self[fire] == 1) {
        if (state == kWalk) return draw_body(self, frame + kStrides);
        if (is_any_of(state, kStand, kAimUp, kAimUp45, kAimDown, kDuck)) return draw_body(self, frame + 1);
    }
    if (state == kJump) return draw_body(self, frame, 0, 3);
    if (state == kWalkUp && frame == kLowStride) return draw_body(self, frame, 0, -1);
    if (state == kDying3 && frame >= kFirstHighCorpse) return draw_body(self, frame, 0, 1);
    draw_self(self);
}

constexpr MuzzleOffset kLevel{20, -22}, kUp{5, -40}, kUp45{17, -33}, kDown45{15, -13};

const Character kMirell{
    .object = "o_mirell",
    .kind = 2,
    .hurt_sound = snd::hurt_quessa,
    .duck_mask = spr::mask_duck_quessa,
    .firing_pose_steps = 5,
    .poses =
        {
            {kStand, {0}, {}, kLevel},
            {kAimUp, {2}, {}, kUp},
            {kAimUp45, {4}, {}, kUp45},
            {kAimDown, {6}, {}, kDown45},
            {kDuck, {8}, {}, {{23, -6}}},
            {kWalk, frame_range(37, 56), evenly(kStrides, 2), kLevel},
            {kWalkUp, frame_range(77, 96), evenly(kStrides, 2), {{7, -40}}},
            {kWalkUp45, frame_range(97, 116), evenly(kStrides, 2), kUp45},
            {kWalkDown, frame_range(117, 136), evenly(kStrides, 2), {{17, -12}}},
            {kSlide, {10, 11}, {20, 30}},
            {kFall, {12}, {}, kLevel},
            {kFallUp, {13}, {}, kUp},
            {kFallUp45, {14}, {}, kUp45},
            {kFallDown45, {15}, {}, kDown45},
            {kFallDown, {16}, {}, {{5, -6}}},
            {kJump, frame_range(17, 24), evenly(8, 3), {{0, -8}}},
            {kDying, frame_range(25, 31), evenly(7, 4)},
            {kDying2, {32}},
            {kDying3, frame_range(33, 36), {4, 8, 12, 90}},
            {kDying4, {36}, {120}},
        },
    .draw = draw,
};

}  // namespace

SKL_FAMILY(mirell) { define_character(kMirell); }

SKL_EVENT(o_mirell, Alarm_0) { self[fire] = 0; }

}  // namespace game
