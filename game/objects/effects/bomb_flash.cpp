// The flash of a screen bomb. Its x is the number of the player, who does the clearing.
#include "game/game.h"

namespace game {
namespace {

constexpr int kSteps = 6;
constexpr int kPaleBlue = 0xFFDCA8, kPaleGold = 0xA3F0FF;

}  // namespace

SKL_EVENT(o_bomb, Create_0) {
    self[image_blend] = self[x] == 0 ? kPaleBlue : kPaleGold;
    self[alarm][0] = kSteps;
    play_sound(snd::bomb, kBombPriority);
}

SKL_EVENT(o_bomb, Alarm_0) { instance_destroy(self); }

SKL_EVENT(o_bomb, Draw_0) { draw_view(0.3 + 0.1 * self[alarm][0], self[image_blend]); }

}  // namespace game
