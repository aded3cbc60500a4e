#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 7, {{room::r_stage06, {
    go(340, 1440),  // the right oak
    go(230, 1248),  // the water tank
    go(300, 752),
    go(300, 136),   // the mast's head
    go(1000, 344),  // along the keel to the bulkhead
    go(1200, 456),
    go(1560, 624),
    go(2660, 608),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
