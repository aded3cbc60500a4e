#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 1, {{room::r_stage00, {
    go(4744, 200),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
