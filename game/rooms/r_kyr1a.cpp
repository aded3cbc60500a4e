// The creation code of the first room of stage 2 of KYR world.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_kyr1a) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, init_with(3184, 3520)},
        {1, 1, init_with(4824, 5192)},
        {2, 11, enters(kLeftOfView)},
    };
    define_room("r_kyr1a", runs);
}

}  // namespace game::code
