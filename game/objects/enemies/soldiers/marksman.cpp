// A stationary marksman who fires bursts of three: straight ahead, or aimed within a steep sector.
#include "game/objects/enemies/soldiers/rifleman.h"

namespace game {
namespace {

constexpr int kFirstPause = 30;
constexpr int kAimsUpFrom = 34;    // pixels above his feet
constexpr int kAimsDownFrom = 18;  // and below them
constexpr int kSector = 60;

State stance_against(Self self, Self player) {
    if (player[y] <= self[y] - kAimsUpFrom) return kAimUp;
    return player[y] < self[y] + kAimsDownFrom ? kStand : kAimDown;
}

}  // namespace

SKL_AT_START(define_rifleman("o_enemy09"));

SKL_EVENT(o_enemy09, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_stand);
    self[hit_sfx] = snd::hit_soft;
    self[step] = 0;
    self[bspd] = 1.5;
    self[shot_tm] = array(140, 15, 15);  // the pauses after the third, the first and the second shot
}

SKL_STATE_IMPLEMENT(o_enemy09, shot_start) {
    if (in_view(self)) fire_ahead(self, muzzle(self, 14, -26));
}

SKL_STATE_IMPLEMENT(o_enemy09, shot_down_start) {
    const int lowest = self[image_xscale] > 0 ? 270 : 270 - kSector;
    fire_within(self, muzzle(self, 14, -14), lowest, lowest + kSector);
}

SKL_STATE_IMPLEMENT(o_enemy09, shot_up_start) {
    const int lowest = self[image_xscale] > 0 ? 90 - kSector : 90;
    fire_within(self, muzzle(self, 8, -36), lowest, lowest + kSector);
}

SKL_GROUND_LOGIC(o_enemy09) { rifleman_logic(self, kFirstPause, stance_against); }

}  // namespace game
