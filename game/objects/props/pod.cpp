// A pod on the floor or the ceiling. When its controller opens it, it throbs for two seconds and then spits
// a creature towards the middle of the view.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

constexpr int kFloorPods = 12;  // the controller numbers them before those on the ceiling
constexpr int kThrobs = 6;
constexpr int kThrobSteps = 20;

void spit(Self self) {
    const Val creature = create(self[x], self[y], obj::thrown_egg);
    const int facing = cam_x() + kViewWidth / 2 > self[x] ? 1 : -1;
    const Num leap = random_range(5, 6);
    creature[init](facing, self[image_yscale], leap, self[ty]);
}

}  // namespace

SKL_EVENT(o_plat14, Create_0) {
    self[depth] = 10;
    self[image_speed] = 0;
}

// init(1 upright or -1 upside down, the height that its creatures make for)
SKL_IMPLEMENT(o_plat14, Create_0, init) {
    self[image_yscale] = args[0];
    self[ty] = args[1];
}

// open(its number)
SKL_METHOD(o_plat14, Create_0, open) {
    self[image_index] = 1;
    self[alarm][0] = kThrobSteps;
    self[step] = 0;
    self[image_yscale] = !is_undefined(args[0]) && args[0] < kFloorPods ? 1 : -1;
}

SKL_METHOD(o_plat14, Create_0, die) {
    create(self[x], self[y], obj::o_eft_explosion);
    instance_destroy(self);
}

SKL_EVENT(o_plat14, Alarm_0) {
    self[step] += 1;
    if (self[step] < kThrobs) {
        self[image_index] = 3 - self[image_index];
        self[alarm][0] = kThrobSteps;
    } else {
        self[image_index] = 0;
        spit(self);
    }
}

}  // namespace game::props
