// The creation code of the first room of stage 5 of KYR world.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_kyr4a) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, first_action(25)}, {1, 1, first_action(10)},      {2, 2, first_action(30)},
        {3, 3, first_action(20)}, {4, 4, init_with(5232, 5616)}, {5, 21, enters(kLeftOfView)},
    };
    define_room("r_kyr4a", runs);
}

}  // namespace game::code
