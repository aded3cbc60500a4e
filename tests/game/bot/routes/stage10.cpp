#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 10, {{room::r_stage09, {
    go(208, 2560),
    go(208, 4272),
    go(208, 4600),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
