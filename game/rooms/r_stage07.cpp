// The creation code of stage 8. The `init` of its hazards takes (first delay, rest, reach).
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage07) {
    const std::initializer_list<CodeRun> runs = {
        {0, 17, enters(kLeftOfView)},     {18, 18, init_with(1, 70, 16)},   {19, 19, init_with(1, 70, 12)},
        {20, 20, init_with(1, 70, 18)},   {21, 21, init_with(1, 80, 24)},   {22, 22, init_with(1, 90, 24)},
        {23, 23, init_with(1, 90, 16)},   {24, 24, init_with(1, 60, 12)},   {25, 25, init_with(1, 70, 18)},
        {26, 26, init_with(1, 60, 18)},   {27, 27, init_with(1, 50, 20)},   {28, 28, init_with(1, 80, 8)},
        {29, 29, init_with(21, 80, 8)},   {30, 30, init_with(41, 80, 8)},   {31, 32, init_with(61, 80, 8)},
        {33, 33, init_with(41, 80, 8)},   {34, 34, init_with(21, 80, 8)},   {35, 35, init_with(1, 80, 8)},
        {36, 36, init_with(1, 70, 16)},   {37, 37, init_with(1, 60, 12)},   {38, 38, init_with(1, 120, 8)},
        {39, 39, init_with(1, 70, 16)},   {40, 40, init_with(1, 80, 16)},   {41, 41, init_with(46, 80, 16)},
        {42, 42, init_with(1, 50, 16)},   {43, 43, init_with(11, 50, 16)},  {44, 44, init_with(21, 50, 16)},
        {45, 45, init_with(31, 50, 16)},  {46, 46, init_with(41, 50, 16)},  {47, 47, init_with(1, 90, 20)},
        {48, 48, init_with(1, 80, 14)},   {49, 49, init_with(1, 80, 6)},    {50, 50, init_with(31, 80, 6)},
        {51, 51, init_with(21, 110, 8)},  {52, 52, init_with(1, 70, 10)},   {53, 53, init_with(21, 70, 6)},
        {54, 54, init_with(1, 90, 14)},   {55, 55, init_with(1, 70, 6)},    {56, 56, init_with(1, 70, 14)},
        {57, 57, init_with(1, 60, 6)},    {58, 58, init_with(1, 70, 10)},   {59, 59, init_with(1, 70, 12)},
        {60, 60, init_with(1, 70, 10)},   {61, 61, init_with(1, 70, 14)},   {62, 62, init_with(1, 60, 10)},
        {63, 63, init_with(1, 70, 10)},   {64, 64, init_with(1, 120, 8)},   {65, 65, init_with(1, 90, 8)},
        {66, 67, init_with(1, 120, 6)},   {68, 68, init_with(1, 80, 18)},   {69, 69, init_with(1, 70, 10)},
        {70, 70, init_with(1, 70, 16)},   {71, 71, init_with(1, 100, 8)},   {72, 72, init_with(91, 120, 8)},
        {73, 73, init_with(61, 120, 8)},  {74, 74, init_with(31, 120, 8)},  {75, 75, init_with(1, 120, 8)},
        {76, 76, init_with(1, 120, 10)},  {77, 77, init_with(1, 90, 6)},    {78, 78, init_with(31, 90, 6)},
        {79, 79, init_with(1, 90, 14)},   {80, 82, init_with(1, 70, 6)},    {83, 83, init_with(1, 120, 8)},
        {84, 85, init_with(1, 120, 4)},   {86, 86, init_with(1, 90, 12)},   {87, 87, init_with(1, 90, 8)},
        {88, 88, init_with(1, 80, 12)},   {89, 89, init_with(1, 120, 6)},   {90, 90, init_with(61, 120, 6)},
        {91, 91, init_with(1, 120, 6)},   {92, 92, init_with(61, 120, 6)},  {93, 93, init_with(1, 90, 12)},
        {94, 94, init_with(1, 120, 6)},   {95, 95, init_with(1, 100, 8)},   {96, 96, init_with(61, 120, 16)},
        {97, 97, init_with(1, 80, 14)},   {98, 98, init_with(31, 70, 10)},  {99, 99, init_with(1, 80, 16)},
        {100, 100, init_with(1, 70, 6)},  {101, 101, init_with(1, 60, 8)},  {102, 102, init_with(1, 70, 12)},
        {103, 103, init_with(1, 50, 8)},  {104, 104, init_with(1, 60, 16)}, {105, 105, init_with(1, 80, 14)},
        {106, 106, init_with(1, 90, 10)}, {107, 107, init_with(1, 60, 14)}, {108, 108, init_with(1, 60, 6)},
        {109, 116, enters(kLeftOfView)},
    };
    define_room("r_stage07", runs);
}

}  // namespace game::code
