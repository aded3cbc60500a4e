// The creation code of stage 1: attacks from behind, and spawners that fire in bursts.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage00) {
    const std::initializer_list<CodeRun> runs = {
        {0, 35, enters(kLeftOfView)},    {36, 37, first_alarm(90)},           {38, 46, enters(kLeftOfView)},
        {47, 47, periods({90, 15, 15})}, {48, 48, periods({90, 15})},         {49, 51, periods({90, 15, 15})},
        {52, 52, periods({90, 15})},     {53, 53, periods({90, 15, 15, 15})},
    };
    define_room("r_stage00", runs);
}

}  // namespace game::code
