// The creation code of the first room of stage 1 of KYR world.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_kyr0a) {
    const std::initializer_list<CodeRun> runs = {
        {0, 5, enters(kLeftOfView)}, {6, 6, first_alarm(60)},       {7, 8, enters(kLeftOfView)},
        {9, 9, first_alarm(60)},     {10, 23, enters(kLeftOfView)},
    };
    define_room("r_kyr0a", runs);
}

}  // namespace game::code
