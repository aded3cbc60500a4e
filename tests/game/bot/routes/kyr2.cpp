#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// Long enough for a bell to come down.
constexpr int kBellFalls = 45;

// clang-format off
const Route kRoute{kKyrWorld, 2, {{room::r_kyr1a, {
    go(916, 192), wait_frames(kBellFalls),
    go(1345, 176), wait_frames(kBellFalls),
    go(1800, 208),
    go(1900, 896),  // down the shaft
    go(2056, 896), wait_frames(kBellFalls),
    go(2440, 896),
    wait_until([] { return !instance_exists(obj::sundial); }),
    ride(2424, 880, 688),
    go(3360, 656),
    ride(3288, 640, 448),
    go(3629, 368), wait_frames(kBellFalls),
    go(3716, 328), wait_frames(kBellFalls),
    go(4632, 448), wait_frames(kBellFalls),
    go(5000, 448),
}}, {room::r_kyr1b, {
    go(90, 144),  // where shots meet the tank
    wait_until([] { return !instance_exists(obj::mill); }),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
