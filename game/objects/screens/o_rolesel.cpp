// The character selection: the four stand in a row, and each player moves a label over one of them.
#include "game/objects/screens/screen.h"

namespace game {
namespace {

const Var num{"num"};  // the last character's number

constexpr int kFirstFigureX = 100;
constexpr int kFigurePitch = 72;
constexpr int kFigureY = 120;
constexpr int kLabelY = 76;
constexpr int kPromptY = 194;
constexpr int kPlayerColours[] = {0xEC7000, 0x0028D8};

Num figure_x(Num character) { return kFirstFigureX + kFigurePitch * character; }

bool choices_clash(Self self) { return global[two] && self[sel][0] == self[sel][1]; }

void confirm(Self self) {
    if (choices_clash(self)) {
        play_sound(snd::hit, kTopPriority);
        return;
    }
    finish_selection(self);
    for (int player = 0; player <= global[two]; ++player) global[role][player] = self[sel][player];
}

void move_cursors(Self self) {
    for (int player = 0; player <= global[two]; ++player) {
        const Num across = pressed_across(player);
        if (across == 0) continue;
        self[sel][player] = wrapped(self[sel][player], across, self[num] + 1);
        play_sound(snd::cursor, kTopPriority);
    }
}

bool is_chosen(Self self, Num character) {
    for (int player = 0; player <= global[two]; ++player) {
        if (self[sel][player] == character) return true;
    }
    return false;
}

// Its lamp is off.
void dim_berth(Num middle) {
    draw_rect(middle - 31, 66, middle + 30, 120, c_black, 0.5);
    draw_rect(middle - 30, 141, middle + 29, 185, 0x3A1420, 0.3);
}

// Two labels stand side by side, so that both show over one figure.
void draw_cursor(Self self, int player) {
    const Num middle = figure_x(self[sel][player]);
    const std::string label = string(player + 1) + "P";
    draw_sprite(self, spr::berth_cursor, player, middle, kFigureY);
    if (global[two]) {
        show_en_text(middle - 20 + 22 * player, kLabelY, label, fa_left, kPlayerColours[player]);
    } else {
        show_en_text(middle, kLabelY, label, fa_center, kPlayerColours[player]);
    }
}

}  // namespace

SKL_EVENT(o_rolesel, Create_0) {
    begin_selection(self, snd::bgm_rolesel);
    self[sel] = array(0, 1);
    self[num] = array_length(global[roleobj]) - 1;
    for (int i = 0; i <= self[num]; ++i) self[man][i] = create(figure_x(i), kFigureY, global[roleobj][i]);
}

SKL_EVENT(o_rolesel, Step_0) {
    if (self[step] == kChoosing) {
        if (start_pressed()) return confirm(self);
        move_cursors(self);
    } else if (self[step] == kFadingOut && fade_out(self)) {
        room_goto(room::r_select);
    }
}

SKL_SHARED_EVENT(o_rolesel, Alarm_0, begin_fade_out);

SKL_EVENT(o_rolesel, Draw_0) {
    draw_selection_heading(24, "角色选择");
    for (int i = 0; i <= self[num]; ++i) {
        show_en_text(self[man][i][x], self[man][i][y] + 8, global[name][i], fa_center);
        if (!is_chosen(self, i)) dim_berth(figure_x(i));
    }
    for (int player = 0; player <= global[two]; ++player) draw_cursor(self, player);
    if (choices_clash(self)) {
        show_zh_text(kCentreX, kPromptY, "无法选择相同角色", fa_center, c_red);
    } else {
        draw_finish_prompt(kPromptY);
    }
    draw_home_page(210);
}

SKL_SHARED_EVENT(o_rolesel, Draw_64, draw_fade);

}  // namespace game
