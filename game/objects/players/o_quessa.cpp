// Quessa, who rests her gun when there is nothing to do.
#include "game/objects/players/player.h"

namespace game {
namespace {

constexpr int kStrides = 20;

void draw(Self self) {
    const Val state = self[anim];
    if (state == "jump") return draw_body(self, self[image_index], 0, 4);
    if (self[fire] != 1) return draw_self(self);
    if (state == "walk") return draw_body(self, self[image_index] + kStrides);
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
            {"stand", {1}, {}, kLevel},
            {"stand2", {0}},
            {"aim_up", {3}, {}, kUp},
            {"aim_up45", {5}, {}, kUp45},
            {"aim_down", {7}, {}, kDown45},
            {"duck", {9}, {}, {{19, -6}}},
            {"walk", frame_range(33, 52), evenly(kStrides, 2), kLevel},
            {"walk_up", frame_range(73, 92), evenly(kStrides, 2), kUp},
            {"walk_up45", frame_range(93, 112), evenly(kStrides, 2), kUp45},
            {"walk_down", frame_range(113, 132), evenly(kStrides, 2), kDown45},
            {"slide", {11, 12}, {20, 30}},
            {"fall", {14}, {}, kLevel},
            {"fall_up", {16}, {}, kUp},
            {"fall_up45", {18}, {}, kUp45},
            {"fall_down45", {20}, {}, kDown45},
            {"fall_down", {22}, {}, {{-1, -7}}},
            {"jump", frame_range(24, 27), evenly(4, 5), {{0, -8}}},
            {"die", {28, 29, 30, 31, 28}, evenly(5, 6)},
            {"die2", {32}},
            {"die3", {32}, {90}},
            {"die4", {32}, {120}},
        },
    .draw = draw,
};

}  // namespace

SKL_FAMILY(quessa) { define_character(kQuessa); }

SKL_EVENT(o_quessa, Alarm_0) { self[fire] = 0; }

}  // namespace game
