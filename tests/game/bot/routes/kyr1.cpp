#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// Until a drop has just fallen past this point, or all of them were shot.
Order between_drops(double at_x, double at_y, Line line = Line::current()) {
    const auto is_wet = [=](double height) {
        return bool(coll_rect(global, at_x - 4, at_y - height, at_x + 4, at_y, obj::steady_drop));
    };
    const auto passed = [=, wet = false]() mutable {
        return (std::exchange(wet, is_wet(8)) && !wet) || !is_wet(at_y);
    };
    return wait_until(passed, line);
}

// clang-format off
const Route kRoute{kKyrWorld, 1, {{room::r_kyr0a, {
    go(240, 192), destroy(obj::burr),
    go(666, 192), between_drops(680, 176),
    go(972, 192), destroy(obj::burr),
    go(1340, 192), destroy(obj::burr),        // under the hill
    go(2088, 192), between_drops(2120, 150),
    go(2400, 184),                                 // over the isles
    go(2608, 184), between_drops(2640, 150),
    go(2704, 160), between_drops(2736, 130),
    go(2888, 160), between_drops(2924, 150),
    go(3072, 192), go(3888, 192),
    go(4506, 192), between_drops(4520, 176),
    go(4564, 192), between_drops(4580, 176),
    go(4620, 160), between_drops(4640, 150),
    go(5400, 192),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
