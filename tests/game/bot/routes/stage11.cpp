#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

Condition gates_left(int count) {
    return [count] { return instance_number(obj::o_wall_gate) == count; };
}

// clang-format off
const Route kRoute{kStory, 11, {{room::r_stage10, {
    go(620, 136), fight_until(gates_left(1)),
    go(1510, 120), go(1820, 88),  // over the thigh bone
    go(2540, 144), fight_until(gates_left(0)),
    go(3650, 136), go(3740, 104),
    go(4370, 136),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
