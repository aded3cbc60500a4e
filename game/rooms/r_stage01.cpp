// The creation code of stage 2: attacks from behind, and the staggered guns of the fortress.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage01) {
    const std::initializer_list<CodeRun> runs = {
        {0, 26, enters(kLeftOfView)}, {27, 27, lobs(110, -3, -0.5)}, {28, 28, lobs(70, -3, -0.5)},
        {29, 29, lobs(30, -3, -0.5)}, {30, 30, lobs(90, -4, -1)},    {31, 31, lobs(50, -4, -1)},
        {32, 32, lobs(10, -4, -1)},   {33, 36, first_alarm(100)},    {37, 37, enters(kLeftOfView)},
    };
    define_room("r_stage01", runs);
}

}  // namespace game::code
