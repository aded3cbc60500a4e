#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kBossRush, 1, {{room::r_rush02, {
    go(256, 216),  // before the furnace's door
    fight_until([] { return false; }).preferring(obj::o_enemy22),
}}, {room::r_rush11, {
    go(190, 112),  // level with the pontiff's flame
    fight_until([] { return !instance_exists(obj::o_enemy85); }),
    go(740, 96),   // a canopy, level with the fang
    fight_until([] { return !instance_exists(obj::o_enemy84b); }).preferring(obj::o_enemy84b),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
