// The creation code of stage 12.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage11) {
    const std::initializer_list<CodeRun> runs = {
        {0, 27, enters(kLeftOfView)},
        {28, 31, enters(kBelowView)},
        {32, 39, enters(kLeftOfView)},
    };
    define_room("r_stage11", runs);
}

}  // namespace game::code
