// The creation code of the first room of stage 3 of KYR world.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_kyr2a) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, lifts_to(192)},
        {1, 1, lifts_to(432)},
        {2, 2, lifts_to(912)},
        {3, 16, enters(kLeftOfView)},
    };
    define_room("r_kyr2a", runs);
}

}  // namespace game::code
