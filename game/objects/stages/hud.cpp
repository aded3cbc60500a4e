// The panel of each player at the bottom of the view: lives, aim lock, bombs and the four classes of guns.
#include "game/objects/stages/stage.h"

namespace game {
namespace {

constexpr Point kFirstPanel{64, 220};
constexpr int kPanelPitch = 176;
constexpr int kLifePitch = 7;
constexpr int kBombFrame = 5;
constexpr int kClasses = 4;
constexpr int kSlotPitch = 16;

void draw_supplies(Self self, int player, Point at) {
    const Num lives = global[hp][player][get]();
    for (int i = 0; i < lives; ++i) draw_sprite(self, spr::hud_life, player, at.x + kLifePitch * i, at.y + 1);
    draw_sprite(self, spr::hud_lock, global[aim_lock][player], at.x, at.y + 11);
    draw_sprite(self, spr::item, kBombFrame, at.x + 34, at.y + 12);
    show_en_shadow_text(at.x + 34, at.y + 10, num_string(global[bomb][player][get](), 2), fa_center, c_aqua);
}

// `at` is the first slot.
void draw_guns(Self self, int player, Point at) {
    for (int gun_class = 0; gun_class < kClasses; ++gun_class) {
        const Num slot_x = at.x + kSlotPitch * gun_class;
        const Num level = global[gun_level][player][gun_class];
        draw_sprite(self, spr::class_mark, gun_class, slot_x + 5, at.y - 5);
        draw_sprite(self, spr::slot, is_any_of(level, 2, -1) ? player + 1 : 0, slot_x, at.y);
        if (level > 0) {
            draw_sprite(self, global[gun_icon][gun_class], global[gun][player][gun_class], slot_x, at.y);
        } else if (gun_class == 0) {
            draw_sprite(self, spr::hud_basic_gun, 0, slot_x, at.y);
        }
    }
    draw_sprite(self, spr::hud_cursor, 0, at.x + kSlotPitch * global[use][player], at.y);
}

}  // namespace

SKL_EVENT(o_stage, Draw_0) {
    for (int player = 0; player <= global[two]; ++player) {
        const Point at{cam_x() + kFirstPanel.x + kPanelPitch * player, cam_y() + kFirstPanel.y};
        draw_plate(at.x - 2, at.y - 2, at.x + 110, at.y + 24);
        draw_supplies(self, player, at);
        draw_guns(self, player, {at.x + 47, at.y + 4});
    }
}

}  // namespace game
