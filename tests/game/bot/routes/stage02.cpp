#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 2, {{room::r_stage01, {
    go(5880, 200),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
