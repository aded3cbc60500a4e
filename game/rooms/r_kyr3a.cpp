// The creation code of the first room of stage 4 of KYR world.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_kyr3a) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, lifts_to(400)},
        {1, 1, lifts_to(656)},
        {2, 2, lifts_to(672)},
        {3, 52, enters(kLeftOfView)},
    };
    define_room("r_kyr3a", runs);
}

}  // namespace game::code
