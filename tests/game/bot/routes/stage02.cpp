#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 2, {{room::r_stage01, {
    go(1600, 96),  // the viaduct's upper deck
    go(1876, 88),
    go(2016, 88),
    go(2200, 88),
    go(3476, 96),  // the top of the guardroom's wall
    go(3664, 88),  // the slings
    go(3840, 88),
    go(5352, 80),  // the arcade
    go(5880, 200),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
