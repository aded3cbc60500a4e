// A stamper waits for somebody below it, takes its time, and strikes once.
#include "game/objects/enemies/kyr/press.h"

namespace game {
namespace {

enum Stroke { kArmed, kWarning, kSlamming, kRising };

constexpr int kReach = 32;
constexpr int kWarningSteps = 35;
constexpr int kRiseSpeed = 8;

}  // namespace

SKL_EVENT(o_enkyr41, Create_0) {
    event_inherited(self);
    stand_proof(self);
    self[depth] = 7;
}

SKL_STATES(o_enkyr41) { add_press_states(self, kGroundLogic); }

SKL_GROUND_LOGIC(o_enkyr41) {
    if (waits_for_view(self)) return;
    switch (self[step].to_int()) {
        case kArmed:
            if (!in_view(self) || !has_player_within(self, kReach)) break;
            self[step] = kWarning;
            self[act_time] = kWarningSteps;
            break;
        case kWarning:
            if (act_time_over(self)) self[step] = kSlamming;
            break;
        case kSlamming:
            if (slam(self)) self[step] = kRising;
            break;
        case kRising:
            self[y] -= kRiseSpeed;
            if (self[y] == self[ystart]) self[step] = kArmed;
            break;
    }
}

SKL_EVENT(o_enkyr41, Draw_0) { draw_on_shaft(self, spr::enkyr41_shaft); }

}  // namespace game
