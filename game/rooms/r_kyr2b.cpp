// The creation code of the second room of stage 3 of KYR world.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_kyr2b) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, first_action(60)},
        {1, 1, first_action(90)},
        {2, 2, first_action(120)},
    };
    define_room("r_kyr2b", runs);
}

}  // namespace game::code
