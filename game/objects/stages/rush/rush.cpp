#include "game/objects/stages/rush/rush.h"

#include "game/objects/screens/weapon_grid.h"

namespace game {
namespace {

constexpr int kBornBelowTop = 112;
constexpr int kClockHalfWidth = 26;

// The weapon screen, from the view's corner.
constexpr int kBandTop = 64, kBandBottom = 176;
constexpr int kHeadingY = 72, kPromptY = 164;
constexpr Point kGridCorner{72, 88};

}  // namespace

SKL_EVENT(o_rush, Create_0) {
    event_inherited(self);
    global[play] = 0;
    init_weapon_grid(self);
}

SKL_IMPLEMENT(o_rush, Create_0, get_born_pos) { result = array(args[0], kBornBelowTop); }

SKL_IMPLEMENT(o_rush, Create_0, draw_weapon_select) {
    const Num left_edge = args[0], top = args[1];
    const Num centre = left_edge + kViewWidth / 2;
    draw_rect(left_edge, top + kBandTop, left_edge + kViewWidth, top + kBandBottom);
    show_zh_text(centre, top + kHeadingY, "武器选择", fa_center);
    const Point corner{left_edge + kGridCorner.x, top + kGridCorner.y};
    draw_weapon_grid(self, corner);
    draw_grid_cursors(self, corner);
    show_zh_text(centre, top + kPromptY, "按回车键开始挑战", fa_center);
}

SKL_IMPLEMENT(o_rush, Create_0, step_weapon_select) {
    for (int player = 0; player <= global[two]; ++player) step_weapon_grid(self, player);
    if (first(obj::o_input)[start]()) event_user(self, kReport);
}

bool choosing_guns(Self self) { return self[step] == 0 && !global[play]; }

void release_players(Point at) {
    global[play] = 1;
    enter_players(at);
}

void show_hp(Self self, int opponent, Bar bar) {
    if (bar == Bar::kAll) {
        self[boss_hp] = total_hp(self, opponent);
    } else if (instance_exists(opponent)) {
        self[boss_hp] = bar == Bar::kParts ? first(opponent)[get_hp]() : first(opponent)[hp];
    }
}

void draw_challenge(Self self, bool boss_fight) {
    draw_stage(self, boss_fight);
    if (choosing_guns(self)) self[draw_weapon_select](cam_x(), cam_y());
    const Num centre = cam_x() + kViewWidth / 2;
    draw_plate(centre - kClockHalfWidth, cam_y() + 6, centre + kClockHalfWidth, cam_y() + 17);
    show_en_shadow_text(centre, cam_y() + 8, get_rushtime_str(), fa_center);
}

}  // namespace game
