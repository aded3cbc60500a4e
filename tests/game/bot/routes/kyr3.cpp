#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kKyrWorld, 3, {{room::r_kyr2a, {
    ride(1216, 432, 192),
    ride(3152, 192, 432),
    go(2650, 432),
    go(2650, 912),  // down the penstock
    go(3720, 912),
    go(3720, 1152),
    ride(5376, 1152, 912),
    go(6700, 912),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
