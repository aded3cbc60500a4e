// The creation code of the boss rush's fifth fight; `init` takes the bounds of a patrol.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_rush04) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, init_with(120, 296)},
    };
    define_room("r_rush04", runs);
}

}  // namespace game::code
