// The title: zooms the logo in, waits for start, and runs the menus that lead into a run or to the settings.
#include "game/campaigns.h"
#include "game/objects/screens/title.h"

namespace game {
namespace {

const Var about_tm{"about_tm"};  // the time from which the home page may be opened again
const Var pek_y{"pek_y"};        // where the menus begin
const Var ver{"ver"};
const Var main_text{"main_text"}, mode_text{"mode_text"}, setup_text{"setup_text"};

enum MainRow { kOnePlayerRow, kTwoPlayersRow, kSettingsRow, kContactRow };
constexpr int kLeaveModesRow = 3;  // the rows above it are the Modes

constexpr int kZoomFrom = 5;
constexpr double kZoomSpeed = 0.1;
constexpr int kConfirmSteps = 40;
constexpr int kHomePagePause = 180;
constexpr int kLateStartBombs = 2;
constexpr int kValueX = 240;  // of what stands to the right of a row

struct Option {
    SettingsRow row;
    const Var &value, &save;
};
constexpr Option kOptions[] = {{kRandomGunsRow, rand, save_rand},
                               {kDeadBulletsRow, last_bullets, save_dblt},
                               {kOneBloodRow, one_hit, save_oneb}};

TitlePhase phase_of(Self self) { return static_cast<TitlePhase>(self[step].to_int()); }

void zoom(Self self) {
    self[image_xscale] -= kZoomSpeed;
    self[image_yscale] = self[image_xscale];
    if (self[image_xscale] != 1) return;
    self[step] = kPressStart;
    first(obj::o_audio)[bgm_play](snd::bgm_title);
}

void confirm_and_wait(Self self, TitlePhase waiting, SoundPriority priority) {
    play_sound(snd::title_confirm, priority);
    self[step] = waiting;
    self[alarm][0] = kConfirmSteps;
}

void confirm_main_row(Self self) {
    if (self[sel] == kSettingsRow) {
        open_menu(self, kSettings);
    } else if (self[sel] != kContactRow) {
        global[two] = self[sel];
        open_menu(self, kModeMenu);
    } else if (global[time] >= self[about_tm]) {
        url_open(kHomePage);
        self[about_tm] = global[time] + kHomePagePause;
    }
}

void confirm_mode_row(Self self) {
    if (self[sel] == kLeaveModesRow) return open_menu(self, kMainMenu);
    if (global[one_hit]) {
        for (int player = 0; player < 2; ++player) global[hp][player][set](1);
    }
    global[mode] = self[sel];
    global[starttime] = current_time();
    confirm_and_wait(self, kRunStarting, kHighPriority);
}

void confirm_settings_row(Self self) {
    const Self controls = first(obj::o_input);
    if (self[sel] == kKeysRow) return open_key_screen(self);
    if (self[sel] == kLeaveSettingsRow) return open_menu(self, kMainMenu, kSettingsRow);
    if (self[sel] == kPadRow) {
        return controls[cpad][0] >= 0 ? open_pad_screen(self) : open_menu(self, kNoPadNotice, kPadRow);
    }
    const Option& option = kOptions[self[sel].to_int() - kRandomGunsRow];
    global[option.value] = 1 - global[option.value];
    controls[option.save]();
}

void step_menu(Self self, const Var& rows, void (*confirm)(Self)) {
    if (start_pressed()) return confirm(self);
    self[sel] = wrapped(self[sel], pressed_down(0), array_length(self[rows]));
}

// Left and right choose the stage at which a campaign begins.
void step_mode_menu(Self self) {
    step_menu(self, mode_text, confirm_mode_row);
    if (start_pressed()) return;
    if (pressed_down(0) != 0) global[stage] = 0;
    if (is_any_of(self[sel], kStory, kKyrWorld)) {
        global[stage] = wrapped(global[stage], pressed_across(0), campaign_of(self[sel]).size());
    }
}

// Makes up for the pickups of the stages that are skipped.
void equip_for_late_start() {
    for (int player = 0; player <= global[two]; ++player) {
        global[bomb][player][set](kLateStartBombs);
        global[gun_level][player] = array(1, 1, 1, 1);
    }
}

Num row_y(Self self, Num row) { return self[pek_y] + kMenuPitch * row; }

void draw_stage_label(Self self) {
    if (global[stage] == 0 || !is_any_of(self[sel], kStory, kKyrWorld)) return;
    show_en_text(kValueX, row_y(self, self[sel]) + 2, "s" + campaign_of(self[sel]).number_of(global[stage]));
}

void draw_settings(Self self) {
    draw_menu(self, self[pek_y], self[setup_text]);
    for (const Option& option : kOptions) {
        show_zh_text(kValueX, row_y(self, option.row), on_or_off(global[option.value]), fa_left,
                     row_colour(self[sel] == option.row));
    }
}

void draw_phase(Self self) {
    switch (phase_of(self)) {
        case kZoom: return;
        case kPressStart:
            if (!less_time(50, 25)) return;
            [[fallthrough]];
        case kStartAccepted: return show_zh_text(kCentreX, self[pek_y], "按回车键开始", fa_center);
        case kMainMenu: return draw_menu(self, self[pek_y], self[main_text]);
        case kModeMenu: draw_stage_label(self); [[fallthrough]];
        case kRunStarting: return draw_menu(self, self[pek_y], self[mode_text]);
        case kSettings: return draw_settings(self);
        case kKeyScreen: return draw_key_screen(self);
        case kPadScreen: return draw_pad_screen(self);
        case kNoPadNotice:
            draw_settings(self);
            draw_black(0.8);
            draw_rect(0, 106, kViewWidth, 130, c_black);  // no row of the menu may touch the notice
            return show_zh_text(kCentreX, 112, "尚未连接游戏手柄", fa_center);
    }
}

}  // namespace

SKL_EVENT(o_title, Create_0) {
    global[play] = 0;
    open_menu(self, kZoom);
    self[sel2] = 0;
    self[input] = false;
    self[about_tm] = 0;
    self[pek_y] = 120;
    self[ver] = "v2.0.4";
    self[main_text] = array("单人游戏", "双人游戏", "游戏设置", "联系作者");
    self[mode_text] = array("正篇故事", "BOSS挑战", "KYR世界", "返回");
    self[setup_text] = array("键盘设置", "手柄设置", "随机选枪", "尸弹模式", "一血模式", "返回");
    self[image_xscale] = kZoomFrom;
    self[image_yscale] = kZoomFrom;
    audio_stop_all();
}

SKL_EVENT(o_title, Step_0) {
    switch (phase_of(self)) {
        case kZoom: return zoom(self);
        case kPressStart:
            if (!start_pressed()) return;
            first(obj::o_audio)[bgm_stop]();
            return confirm_and_wait(self, kStartAccepted, kTopPriority);
        case kMainMenu: return step_menu(self, main_text, confirm_main_row);
        case kModeMenu: return step_mode_menu(self);
        case kSettings: return step_menu(self, setup_text, confirm_settings_row);
        case kKeyScreen: return step_key_screen(self);
        case kPadScreen: return step_pad_screen(self);
        case kNoPadNotice:
            if (start_pressed()) self[step] = kSettings;
            return;
        case kStartAccepted:
        case kRunStarting: return;
    }
}

SKL_EVENT(o_title, Alarm_0) {
    if (self[step] == kStartAccepted) {
        self[step] = kMainMenu;
        return;
    }
    if (global[mode] != kBossRush && global[stage] > 0) equip_for_late_start();
    room_goto(room::r_rolesel);
}

SKL_EVENT(o_title, Draw_0) {
    draw_self(self);
    if (self[step] == kZoom) return;
    show_en_text(304, 40, self[ver], fa_left, c_red);
    draw_phase(self);
    if (self[step] > kSettings) return;
    draw_credit(210);
    draw_home_page(222);
}

}  // namespace game
