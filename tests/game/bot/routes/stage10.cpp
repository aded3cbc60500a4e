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
    go(130, 3440),  // the larder, from side to side
    go(40, 3480),
    go(160, 3520),
    go(264, 3552),
    go(370, 3592),
    go(310, 3640),
    go(196, 3688),
    go(320, 3736),
    go(276, 3784),
    go(168, 3832),
    go(80, 3936),
    go(240, 3960),
    go(148, 4032),
    go(100, 4096),
    go(236, 4160),
    go(320, 4216),
    go(208, 4264),
    go(208, 4592),
}}}};
// clang-format on

}  // namespace
}  // namespace game::bot
