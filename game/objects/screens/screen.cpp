#include "game/objects/screens/screen.h"

namespace game {
namespace {

constexpr int kStepsBeforeFade = 60;
constexpr double kFadeSpeed = 0.03;
constexpr double kFadeEnd = 1.2;  // beyond 1, so that the screen stays black for a moment

}  // namespace

Num pressed_across(int player) {
    const Self controls = first(obj::o_input);
    return controls[right1](player) - controls[left1](player);
}

Num pressed_down(int player) {
    const Self controls = first(obj::o_input);
    return controls[down1](player) - controls[up1](player);
}

void begin_selection(Self self, int music) {
    global[play] = 0;
    self[step] = kChoosing;
    self[alpha] = 0;
    first(obj::o_audio)[bgm_play](music);
}

void finish_selection(Self self) {
    self[step] = kChosen;
    self[alarm][0] = kStepsBeforeFade;
    first(obj::o_audio)[bgm_stop]();
    play_sound(snd::confirm, kTopPriority);
}

void begin_fade_out(Self self) { self[step] = kFadingOut; }

bool fade_out(Self self) {
    self[alpha] += kFadeSpeed;
    return self[alpha] >= kFadeEnd;
}

void draw_fade(Self self) { draw_black(self[alpha]); }

void draw_selection_heading(Num top, const char* text) {
    show_zh_text(kCentreX, top, text, fa_center, c_orange, 2, 2);
}

void draw_finish_prompt(Num top) { show_zh_text(kCentreX, top, "按回车键结束选择", fa_center, c_lime); }

void draw_credit(Num top) { show_en_text(kCentreX, top, "The Marrowfang Project", fa_center, c_aqua); }

}  // namespace game
