// Stands in for a stage that has not been built yet: says so, and returns to the title.
#include "game/objects/system/system.h"

namespace game {
namespace {

constexpr int kShowSteps = 360;

}  // namespace

SKL_EVENT(o_unbuilt, Create_0) { self[alarm][0] = kShowSteps; }

SKL_EVENT(o_unbuilt, Alarm_0) { quit_to_title(); }

SKL_EVENT(o_unbuilt, Step_0) {
    if (start_pressed()) quit_to_title();
}

SKL_EVENT(o_unbuilt, Draw_0) {
    draw_rect(0, 80, kViewWidth, 152, c_black, 0.7);
    show_zh_shadow_text(kCentreX, 90, "本关尚未完成，感谢游玩", fa_center, c_yellow);
    show_en_shadow_text(kCentreX, 114, "THIS STAGE IS NOT BUILT YET", fa_center);
    show_en_shadow_text(kCentreX, 130, "THANK YOU FOR PLAYING", fa_center);
}

}  // namespace game
