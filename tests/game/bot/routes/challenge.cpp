#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kBossRush, 1, {{room::r_rush02, {
    go(256, 216),  // before the furnace's door
    fight_until([] { return false; }).preferring(obj::frame_furnace),
}}, {room::r_rush11, {
    go(190, 112),  // level with the pontiff's flame
    fight_until([] { return !instance_exists(obj::pontiff); }),
    go(740, 96),   // a canopy, level with the fang
    fight_until([] { return !instance_exists(obj::seraph_fang); }).preferring(obj::seraph_fang),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
