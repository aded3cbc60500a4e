// The creation code of stage 5; `init` takes the bounds of a patrol.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage04) {
    const std::initializer_list<CodeRun> runs = {
        {0, 9, enters(kLeftOfView)},   {10, 15, init_with(1312, 1664)}, {16, 17, first_alarm(120)},
        {18, 18, first_alarm(180)},    {19, 19, first_alarm(160)},      {20, 30, enters(kBelowView)},
        {31, 32, enters(kLeftOfView)}, {33, 41, enters(kBelowView)},    {42, 42, init_with(1400, 1576)},
    };
    define_room("r_stage04", runs);
}

}  // namespace game::code
