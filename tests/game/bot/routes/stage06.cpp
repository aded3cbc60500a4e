#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 6, {{room::r_stage05, {
    go(1100, 120), go(1300, 120), go(1470, 104), go(1640, 104),  // along the deck
    go(2570, 176), go(2640, 128), go(2780, 128).holding_fire(),  // the gantry, sparing the loose blocks
    go(3410, 184),
    go(3664, 144), go(3840, 104), go(4460, 184),                 // high through the colossus
    go(5250, 184),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
