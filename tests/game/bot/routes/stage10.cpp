#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

// clang-format off
const Route kRoute{kStory, 10, {{room::r_stage09, {
    go(120, 2064),  // between the jaws
    go(208, 2560),
    go(208, 2664),  // under the borer, ledge by ledge, to stay well below it
    go(208, 2784),
    go(180, 2904),
    go(190, 3024),
    go(260, 3136),
    go(150, 3200),
    go(240, 3264),
    go(150, 3344),
    go(216, 3408),
    go(176, 3464),
    go(250, 3552),
    go(180, 3616),
    go(232, 3688),
    go(250, 3792),
    go(200, 3840),
    go(220, 3960),
    go(208, 4032),
    go(208, 4160),
    go(208, 4264),
    go(208, 4592),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
