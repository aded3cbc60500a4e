#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 5, {{room::r_stage04, {
    go(1440, 3544),
    go(1488, 3160),
    go(1488, 2832),
    ride(1488, 2480, 2049),
    ride(1488, 1760, 201),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
