// The creation code of stage 6.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage05) {
    const std::initializer_list<CodeRun> runs = {
        {0, 10, enters(kLeftOfView)},  {11, 11, first_alarm(20)}, {12, 12, first_alarm(60)},
        {13, 13, first_alarm(30)},     {14, 14, first_alarm(40)}, {15, 15, first_alarm(20)},
        {16, 17, first_alarm(40)},     {18, 18, first_alarm(20)}, {19, 19, first_alarm(30)},
        {20, 28, enters(kLeftOfView)}, {29, 29, first_alarm(30)}, {30, 30, first_alarm(60)},
    };
    define_room("r_stage05", runs);
}

}  // namespace game::code
