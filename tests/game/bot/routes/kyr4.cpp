#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kKyrWorld, 4, {{room::r_kyr3a, {
    ride(768, 184, 400),
    ride(2080, 400, 656),
    go(1500, 664),   // where the view lets go of the floor above
    go(1500, 896),
    ride(5120, 880, 672),
    go(7060, 680),
    go(7000, 1120),
    go(8650, 1152),
}}, {room::r_kyr3b, {
    go(192, 104),    // above the balls that roll over the floor
    wait_until([] { return !instance_exists(obj::spore_organ); }),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
