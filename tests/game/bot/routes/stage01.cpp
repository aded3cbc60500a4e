#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// Until a grenade has come down at this point, and the rest of its burst too.
Order wait_out_toad(double at_x, double at_y, Line line = Line::current()) {
    const auto burst_is_over = [=, began = false, one_passed = wait_out(at_x, at_y).done]() mutable {
        began = began || one_passed();
        return began && !coll_rect(global, at_x - 8, at_y - 160, at_x + 32, at_y, obj::grenade);
    };
    return wait_until(burst_is_over, line);
}

// clang-format off
const Route kRoute{kStory, 1, {{room::r_stage00, {
    go(850, 792),   // the high bough
    go(1290, 720),  // the bridge
    go(1832, 648), wait_out_toad(1871, 636),
    go(2376, 464), wait_out_toad(2420, 444), go(2500, 464),  // the gallery
    go(2712, 480), wait_out_toad(2739, 468),
    go(2884, 440), wait_out_toad(2927, 428),
    go(3490, 352),  // the tower
    go(3650, 376), wait_out_toad(3679, 364),
    go(4240, 248), wait_out_toad(4274, 236),
    go(4730, 200),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
