#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 3, {{room::r_stage02, {
    go(1780, 136), go(1990, 136), go(2680, 152),  // over the tanks
    go(5090, 200), go(5300, 216), go(5870, 200),  // the falling floor, not the runway
    go(6432, 216),
    fight_until([] { return false; }).preferring(obj::frame_furnace),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
