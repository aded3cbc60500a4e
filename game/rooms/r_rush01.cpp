// The creation code of the boss rush's fortress: its staggered guns.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_rush01) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, lobs(110, -3, -0.5)}, {1, 1, lobs(70, -3, -0.5)}, {2, 2, lobs(30, -3, -0.5)},
        {3, 3, lobs(90, -4, -1)},    {4, 4, lobs(50, -4, -1)},   {5, 5, lobs(10, -4, -1)},
    };
    define_room("r_rush01", runs);
}

}  // namespace game::code
