// The creation code of stage 4: shuttles, enemies that wake as the players climb, and hazards that sweep
// between two bounds, given as (direction, left, right).
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage03) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, shuttles_to(240)},         {1, 1, shuttles_to(176)},
        {2, 2, shuttles_to(208)},         {3, 3, shuttles_to(160)},
        {4, 4, shuttles_to(176)},         {5, 5, shuttles_to(160)},
        {6, 6, shuttles_to(272)},         {7, 7, shuttles_to(384)},
        {8, 9, shuttles_to(272)},         {10, 10, shuttles_to(96)},
        {11, 11, shuttles_to(304)},       {12, 12, shuttles_to(176)},
        {13, 13, shuttles_to(144)},       {14, 14, shuttles_to(304)},
        {15, 15, shuttles_to(208)},       {16, 16, shuttles_to(320)},
        {17, 18, shuttles_to(384)},       {19, 23, wakes_on_climb(8)},
        {24, 24, first_alarm(200)},       {25, 27, wakes_on_climb(0)},
        {28, 28, first_alarm(65)},        {29, 29, first_alarm(130)},
        {30, 31, first_alarm(100)},       {32, 32, first_alarm(65)},
        {33, 33, first_alarm(130)},       {34, 38, first_alarm(100)},
        {39, 44, enters(kBelowView)},     {45, 55, wakes_on_climb(24)},
        {56, 56, init_with(1, 72, 344)},  {57, 57, init_with(-1, 72, 344)},
        {58, 58, init_with(1, 104, 376)}, {59, 59, init_with(-1, 104, 376)},
        {60, 60, init_with(1, 104, 376)}, {61, 61, init_with(-1, 104, 376)},
        {62, 62, init_with(1, 104, 376)}, {63, 63, init_with(-1, 104, 376)},
    };
    define_room("r_stage03", runs);
}

}  // namespace game::code
