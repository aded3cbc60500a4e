#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 12, {{room::r_stage11, {
    go(1760, 1456),  // the tower's foot
    go(1700, 208),
    go(5660, 200),
    go(5900, 440),
    go(6200, 352),  // level with the pontiff's flame
    fight_until([] { return !instance_exists(obj::pontiff); }),
    go(6700, 336),  // a canopy, level with the fang
    fight_until([] { return !instance_exists(obj::seraph_fang); }).preferring(obj::seraph_fang),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
