// The creation code of stage 9. The `init` of its hazards takes (first delay, rest, reach).
#include "game/rooms/creation_code.h"

namespace game::code {

SKL_FAMILY(r_stage08) {
    const std::initializer_list<CodeRun> runs = {
        {0, 0, init_with(1, 100, 3)},     {1, 1, init_with(21, 100, 3)},
        {2, 2, init_with(41, 100, 3)},    {3, 3, init_with(61, 100, 3)},
        {4, 4, init_with(81, 100, 3)},    {5, 5, init_with(1, 80, 4)},
        {6, 6, init_with(21, 80, 4)},     {7, 7, init_with(41, 80, 4)},
        {8, 8, init_with(61, 80, 4)},     {9, 9, init_with(1, 60, 8)},
        {10, 10, init_with(31, 60, 8)},   {11, 11, init_with(21, 60, 5)},
        {12, 12, init_with(1, 60, 5)},    {13, 13, init_with(41, 60, 4)},
        {14, 14, init_with(21, 60, 4)},   {15, 15, init_with(1, 60, 4)},
        {16, 16, init_with(41, 60, 4)},   {17, 17, init_with(31, 60, 4)},
        {18, 18, init_with(21, 60, 4)},   {19, 19, init_with(11, 60, 4)},
        {20, 20, init_with(1, 60, 4)},    {21, 21, init_with(1, 40, 8)},
        {22, 22, init_with(61, 40, 8)},   {23, 23, init_with(1, 30, 4)},
        {24, 24, init_with(11, 30, 4)},   {25, 25, init_with(21, 30, 4)},
        {26, 26, init_with(1, 20, 4)},    {27, 27, init_with(1, 10, 4)},
        {28, 28, init_with(1, 70, 10)},   {29, 29, init_with(51, 70, 10)},
        {30, 30, init_with(1, 70, 10)},   {31, 31, init_with(51, 70, 10)},
        {32, 32, init_with(1, 70, 10)},   {33, 33, init_with(51, 70, 10)},
        {34, 34, init_with(1, 60, 10)},   {35, 35, init_with(21, 60, 10)},
        {36, 36, init_with(41, 60, 10)},  {37, 37, init_with(1, 60, 10)},
        {38, 38, init_with(41, 60, 10)},  {39, 39, init_with(1, 60, 10)},
        {40, 40, init_with(1, 120, 10)},  {41, 41, init_with(61, 120, 10)},
        {42, 42, init_with(91, 120, 10)}, {43, 43, init_with(1, 120, 10)},
        {44, 44, init_with(61, 120, 10)}, {45, 45, init_with(1, 120, 16)},
        {46, 46, init_with(61, 120, 19)}, {47, 49, init_with(1, 90, 5)},
        {50, 50, init_with(1, 120, 6)},   {51, 51, init_with(61, 120, 6)},
        {52, 52, init_with(1, 90, 16)},   {53, 53, init_with(41, 90, 16)},
        {54, 54, init_with(1, 100, 10)},  {55, 55, init_with(41, 100, 10)},
        {56, 56, init_with(81, 100, 10)}, {57, 57, init_with(1, 40, 10)},
        {58, 58, init_with(41, 40, 10)},  {59, 59, init_with(1, 180, 12)},
        {60, 60, init_with(1, 180, 16)},  {61, 61, init_with(1, 180, 20)},
        {62, 66, init_with(1, 90, 10)},   {67, 67, init_with(1, 30, 19)},
        {68, 68, init_with(1, 30, 15)},   {69, 69, init_with(1, 90, 16)},
        {70, 72, init_with(1, 60, 15)},   {73, 73, init_with(1, 90, 16)},
        {74, 74, init_with(1, 60, 12)},   {75, 75, init_with(31, 60, 14)},
        {76, 77, init_with(1, 40, 18)},   {78, 79, init_with(61, 40, 18)},
        {80, 80, init_with(1, 50, 12)},   {81, 81, init_with(21, 50, 12)},
        {82, 82, init_with(41, 50, 12)},  {83, 83, init_with(61, 50, 12)},
        {84, 87, init_with(1, 60, 6)},    {88, 91, hidden()},
        {92, 96, wakes_ahead(40)},        {97, 97, wakes_ahead(72)},
        {98, 98, wakes_ahead(104)},       {99, 102, wakes_ahead(40)},
        {103, 123, enters(kLeftOfView)},
    };
    define_room("r_stage08", runs);
}

}  // namespace game::code
