// Pounders strike and rise again. One kind (o_enkyr25) waits for somebody to pass below or above it; the
// other (o_enkyr34) never stops.
#include "game/objects/enemies/kyr/press.h"

namespace game {
namespace {

enum Stroke { kResting, kStriking, kRising, kPausing };  // of the one that waits
enum SteadyStroke { kSteadyStriking, kSteadyRising, kSteadyPausing };

constexpr int kReach = 20;
constexpr int kSlowRise = 4, kFastRise = 8;
constexpr int kPause = 16;

// One step upwards; true when it is at the top again, where it starts to pause.
bool rise(Self self, int velocity) {
    self[y] -= velocity;
    if (self[y] > self[ystart]) return false;
    self[act_time] = kPause;
    return true;
}

}  // namespace

SKL_EVENT(o_enkyr25, Create_0) {
    event_inherited(self);
    stand_proof(self);
    self[depth] = 7;
}

SKL_STATES(o_enkyr25) { add_press_states(self, kGroundLogic); }

SKL_GROUND_LOGIC(o_enkyr25) {
    if (waits_for_view(self)) return;
    switch (self[step].to_int()) {
        case kResting:
            if (in_view(self) && has_player_within(self, kReach)) self[step] = kStriking;
            break;
        case kStriking:
            if (slam(self)) self[step] = kRising;
            break;
        case kRising:
            if (rise(self, kSlowRise)) self[step] = kPausing;
            break;
        case kPausing:
            if (act_time_over(self)) self[step] = kResting;
            break;
    }
}

SKL_EVENT(o_enkyr25, Draw_0) { draw_on_shaft(self, spr::enkyr25_shaft); }

SKL_EVENT(o_enkyr34, Create_0) {
    event_inherited(self);
    stand_proof(self);
}

SKL_STATES(o_enkyr34) { add_press_states(self, kAirLogic); }

SKL_AIR_LOGIC(o_enkyr34) {
    if (waits_for_view(self)) return;
    switch (self[step].to_int()) {
        case kSteadyStriking:
            if (slam(self)) self[step] = kSteadyRising;
            break;
        case kSteadyRising:
            if (rise(self, kFastRise)) self[step] = kSteadyPausing;
            break;
        case kSteadyPausing:
            if (act_time_over(self)) self[step] = kSteadyStriking;
            break;
    }
}

SKL_EVENT(o_enkyr34, Draw_0) { draw_on_shaft(self, spr::enkyr34_shaft); }

}  // namespace game
