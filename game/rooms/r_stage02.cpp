// The creation code of stage 3: attacks from behind, and how far each piece of floor sinks.
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage02) {
    const std::initializer_list<CodeRun> runs = {
        {0, 20, enters(kLeftOfView)},
        {21, 21, first_alarm(180)},
        {22, 42, enters(kLeftOfView)},
        {43, 43, sinks(32)},
        {44, 44, sinks(88)},
        {45, 45, sinks(16)},
        {46, 46, sinks(48)},
        {47, 47, sinks(16)},
        {48, 48, sinks(88)},
        {49, 49, sinks(48)},
        {50, 50, sinks_early(16)},
        {51, 51, sinks_early(48)},
        {52, 52, sinks_early(16)},
        {53, 56, sinks(88)},
        {57, 57, sinks(48)},
        {58, 59, sinks(88)},
        {60, 60, sinks(32)},
        {61, 65, sinks(88)},
        {66, 66, sinks(16)},
        {67, 67, sinks(88)},
        {68, 68, sinks_early(48)},
        {69, 69, sinks(16)},
        {70, 70, sinks(48)},
        {71, 71, sinks(88)},
        {72, 72, sinks(48)},
        {73, 73, sinks(88)},
        {74, 74, sinks(48)},
        {75, 75, sinks(32)},
        {76, 76, sinks(88)},
        {77, 77, sinks(32)},
        {78, 78, sinks(16)},
        {79, 80, sinks_early(48)},
        {81, 81, sinks(48)},
        {82, 82, sinks(88)},
        {83, 83, sinks(48)},
        {84, 84, sinks_early(88)},
        {85, 85, sinks(32)},
        {86, 86, sinks(16)},
        {87, 88, sinks(88)},
        {89, 89, sinks(48)},
        {90, 90, sinks(88)},
        {91, 91, sinks(32)},
        {92, 92, sinks(16)},
        {93, 93, sinks(88)},
        {94, 94, sinks(16)},
        {95, 95, sinks(88)},
        {96, 108, enters(kLeftOfView)},
    };
    define_room("r_stage02", runs);
}

}  // namespace game::code
