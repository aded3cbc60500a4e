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
        if (state == "walk") return draw_body(self, frame + kStrides);
        if (is_any_of(state, "stand", "aim_up", "aim_up45", "aim_down", "duck"))
            return draw_body(self, frame + 1);
    }
    if (state == "jump") return draw_body(self, frame, 0, 3);
    if (state == "walk_up" && frame == kLowStride) return draw_body(self, frame, 0, -1);
    if (state == "die3" && frame >= kFirstHighCorpse) return draw_body(self, frame, 0, 1);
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
            {"stand", {0}, {}, kLevel},
            {"aim_up", {2}, {}, kUp},
            {"aim_up45", {4}, {}, kUp45},
            {"aim_down", {6}, {}, kDown45},
            {"duck", {8}, {}, {{23, -6}}},
            {"walk", frame_range(37, 56), evenly(kStrides, 2), kLevel},
            {"walk_up", frame_range(77, 96), evenly(kStrides, 2), {{7, -40}}},
            {"walk_up45", frame_range(97, 116), evenly(kStrides, 2), kUp45},
            {"walk_down", frame_range(117, 136), evenly(kStrides, 2), {{17, -12}}},
            {"slide", {10, 11}, {20, 30}},
            {"fall", {12}, {}, kLevel},
            {"fall_up", {13}, {}, kUp},
            {"fall_up45", {14}, {}, kUp45},
            {"fall_down45", {15}, {}, kDown45},
            {"fall_down", {16}, {}, {{5, -6}}},
            {"jump", frame_range(17, 24), evenly(8, 3), {{0, -8}}},
            {"die", frame_range(25, 31), evenly(7, 4)},
            {"die2", {32}},
            {"die3", frame_range(33, 36), {4, 8, 12, 90}},
            {"die4", {36}, {120}},
        },
    .draw = draw,
};

}  // namespace

SKL_FAMILY(mirell) { define_character(kMirell); }

SKL_EVENT(o_mirell, Alarm_0) { self[fire] = 0; }

}  // namespace game
