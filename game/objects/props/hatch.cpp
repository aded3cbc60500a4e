// A hatch that bursts open when a player has passed it, and lets out three runners.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

// Every value after kOpen counts a release.
enum Phase { kShut, kOpening, kOpen };

constexpr int kReach = 4;
constexpr int kStepsPerFrame = 5;
constexpr int kRunners = 3;
constexpr int kStepsBetweenRunners = 20;

}  // namespace

SKL_EVENT(o_plat06, Create_0) {
    self[depth] = 9;
    self[image_speed] = 0;
    self[step] = kShut;
}

SKL_EVENT(o_plat06, Step_0) {
    if (self[step] != kShut) return;
    for (Self player : with(self, obj::o_player)) {
        if (player[x] <= self[x] - kReach || player[y] <= self[y] - kReach) continue;
        self[step] = kOpening;
        self[image_index] = 1;
        self[alarm][0] = kStepsPerFrame;
        return;
    }
}

SKL_EVENT(o_plat06, Alarm_0) {
    if (self[step] == kOpening) {
        if (self[image_index] == 1) {
            self[image_index] = 2;
        } else {
            self[visible] = false;
            self[step] = kOpen;
        }
        self[alarm][0] = kStepsPerFrame;
        return;
    }
    self[step] += 1;
    if (self[step] > kOpen + kRunners) return;
    self[alarm][0] = kStepsBetweenRunners;
    create(self[x], self[y], obj::flenser);
}

}  // namespace game::props
