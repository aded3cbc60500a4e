// Lightning: thunder, and two short flashes over the view.
#include "game/game.h"

namespace game {
namespace {

enum Phase { kFirstFlash, kGap, kSecondFlash };

constexpr int kPhaseSteps[] = {5, 10, 5};
constexpr double kBrightness = 0.2;

void begin_phase(Self self, Num phase) {
    self[step] = phase;
    self[alarm][0] = kPhaseSteps[phase.to_int()];
}

}  // namespace

SKL_EVENT(o_flash, Create_0) {
    self[depth] = -10;
    play_sound(snd::thunder, kNormalPriority);
    begin_phase(self, kFirstFlash);
}

SKL_EVENT(o_flash, Alarm_0) {
    if (self[step] < kSecondFlash) {
        begin_phase(self, self[step] + 1);
    } else {
        instance_destroy(self);
    }
}

SKL_EVENT(o_flash, Draw_0) {
    if (self[step] != kGap) draw_view(kBrightness, c_white);
}

}  // namespace game
