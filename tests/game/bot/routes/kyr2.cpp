#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kKyrWorld, 2, {{room::r_kyr1a, {
    go(1800, 208),
    go(1900, 896),  // down the shaft
    go(2440, 896),
    wait_until([] { return !instance_exists(obj::o_enkyr06); }),
    ride(2424, 880, 688),
    go(3360, 656),
    ride(3288, 640, 448),
    go(5000, 448),
}}, {room::r_kyr1b, {
    go(90, 144),
    wait_until([] { return !instance_exists(obj::o_enkyr16); }),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
