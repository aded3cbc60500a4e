#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 4, {{room::r_stage03, {
    go(40, 1904),   // the cableway's left fork
    go(160, 1816),
    go(384, 1328),  // the colossus's right side
    go(384, 1144),
    go(344, 1104),
    go(320, 224),
    go(208, 232),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
