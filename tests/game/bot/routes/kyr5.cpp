#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kKyrWorld, 5, {{room::r_kyr4a, {
    go(5410, 184),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
