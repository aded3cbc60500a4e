// The ending: the record of the run. It takes two quick presses of start to leave, so that a stray one does
// not wipe the record off the screen.
#include "game/objects/screens/screen.h"

namespace game {
namespace {

enum Phase { kWaiting, kArmed };

constexpr int kArmedSteps = 30;
constexpr int kRecordX = 224;
constexpr int kValueX = 272;
constexpr int kRecordY = 100;
constexpr int kRecordPitch = 16;

void draw_record_line(int row, const char* label, const std::string& value) {
    show_zh_text(kRecordX, kRecordY + kRecordPitch * row, label, fa_left, c_red);
    show_zh_text(kValueX, kRecordY + kRecordPitch * row, value);
}

std::string deaths_of(int player) { return string(player + 1) + "P:" + string(global[death][player]); }

void draw_record() {
    draw_record_line(0, "阵亡人数", deaths_of(0));
    if (global[two]) show_zh_text(kValueX + 48, kRecordY, deaths_of(1));
    draw_record_line(1, "通关用时", global[mode] == kBossRush ? get_rushtime_str() : get_usetime_str());
    draw_record_line(2, "随机选枪", on_or_off(global[rand]));
    draw_record_line(3, "尸弹模式", on_or_off(global[last_bullets]));
    draw_record_line(4, "一血模式", on_or_off(global[one_hit]));
}

}  // namespace

SKL_EVENT(o_end, Create_0) {
    global[play] = 0;
    self[image_speed] = 0;
    first(obj::o_audio)[bgm_play](snd::bgm_ending);
    self[step] = kWaiting;
}

SKL_EVENT(o_end, Step_0) {
    if (!start_pressed()) return;
    if (self[step] == kArmed) return quit_to_title();
    self[step] = kArmed;
    self[alarm][0] = kArmedSteps;
}

SKL_EVENT(o_end, Alarm_0) { self[step] = kWaiting; }

SKL_EVENT(o_end, Draw_0) {
    const int bob = less_time(4, 2) ? 0 : 1;
    draw_sprite(self, self[sprite_index], bob, self[x], self[y] + bob);
    show_en_text(136, 32, "THE END", fa_left, c_white, 4, 4);
    show_zh_text(104, 100, "鸣谢单位", fa_left, c_orange);
    draw_sprite(self, spr::end_pictures, 0, 56, 116);
    draw_sprite(self, spr::end_pictures, 1, 128, 116);
    draw_record();
    show_zh_text(kCentreX, 190, "感谢你的游玩！下个游戏再见！", fa_center, c_lime);
    draw_credit(210);
    draw_home_page(222);
}

}  // namespace game
