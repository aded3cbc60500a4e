// The creation code of stage 7.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage06) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, first_alarm(400)},      {1, 1, first_alarm(200)},      {2, 2, first_alarm(60)},
        {3, 3, first_alarm(300)},      {4, 4, first_alarm(150)},      {5, 5, first_alarm(200)},
        {6, 6, first_alarm(300)},      {7, 7, first_alarm(200)},      {8, 8, first_alarm(100)},
        {9, 10, enters(kBelowView)},   {11, 11, enters(kLeftOfView)}, {12, 13, enters(kBelowView)},
        {14, 15, enters(kLeftOfView)}, {16, 24, enters(kBelowView)},  {25, 28, enters(kLeftOfView)},
    };
    define_room("r_stage06", runs);
}

}  // namespace game::code
