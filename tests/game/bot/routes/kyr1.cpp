#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kKyrWorld, 1, {{room::r_kyr0a, {
    go(1072, 192),
    go(1820, 192),                 // under the hill
    go(2400, 184), go(3072, 192),  // over the isles
    go(3888, 192), go(5400, 192),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
