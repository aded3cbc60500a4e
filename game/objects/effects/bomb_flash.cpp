// The flash of a screen bomb. Its x is the number of the player, who does the clearing.
#include "game/objects/system/system.h"

namespace game {
namespace {

constexpr int kSteps = 6;
// Several bright flashes within a second could set off a seizure, so those after the first are faint.
constexpr int kFaintSteps = 60;
constexpr double kFaint = 0.2;
constexpr int kPaleBlue = 0xFFDCA8, kPaleGold = 0xA3F0FF;

const Var brightness{"brightness"};

}  // namespace

SKL_EVENT(o_bomb, Create_0) {
    const bool faint = global[time] < global[faint_until];
    self[brightness] = faint ? kFaint : 1;
    if (!faint) global[faint_until] = global[time] + kFaintSteps;
    self[image_blend] = self[x] == 0 ? kPaleBlue : kPaleGold;
    self[alarm][0] = kSteps;
    play_sound(snd::bomb, kBombPriority);
}

SKL_EVENT(o_bomb, Alarm_0) { instance_destroy(self); }

SKL_EVENT(o_bomb, Draw_0) { draw_view(self[brightness] * (0.3 + 0.1 * self[alarm][0]), self[image_blend]); }

}  // namespace game
