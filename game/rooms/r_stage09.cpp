// The creation code of stage 10.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage09) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, first_alarm(200)}, {1, 1, first_alarm(100)}, {2, 2, first_alarm(200)},
        {3, 3, first_alarm(100)}, {4, 7, first_alarm(200)},
    };
    define_room("r_stage09", runs);
}

}  // namespace game::code
