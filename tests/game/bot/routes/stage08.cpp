#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// Before each wave, until its first flame has lifted.
// clang-format off
const Route kRoute{kStory, 8, {{room::r_stage07, {
    go(460, 176), wait_out(480, 144),
    go(572, 200), wait_out(592, 168),
    go(700, 200), wait_out(720, 168),
    go(960, 200), wait_out(1000, 190),
    go(1146, 176), wait_out(1180, 96),
    go(1360, 200), wait_out(1380, 168),  // the lower gallery
    go(1670, 200), wait_out(1690, 168),
    go(1852, 200), wait_out(1872, 168),
    go(2326, 120), wait_out(2344, 88),   // the flue
    go(2802, 176), wait_out(2832, 96),
    go(2996, 200), wait_out(3016, 168),
    go(3210, 200), wait_out(3230, 168),
    go(3546, 184), wait_out(3576, 104),
    go(3836, 208), wait_out(3876, 198),  // the pistons
    go(4250, 208), wait_out(4270, 176),
    go(4732, 208), wait_out(4752, 176),
    go(4816, 208), wait_out(4836, 176),
    go(5150, 208),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
