#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 3, {{room::r_stage02, {
    go(6432, 216),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
