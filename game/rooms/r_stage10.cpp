// The creation code of stage 11.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage10) {
    const std::initializer_list<CodeRun> runs = {
        {0, 1, first_alarm(180)},
        {2, 2, first_alarm(60)},
        {3, 4, first_alarm(180)},
        {5, 24, enters(kLeftOfView)},
    };
    define_room("r_stage10", runs);
}

}  // namespace game::code
