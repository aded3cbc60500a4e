// The hidden ways into the overlay's version panel and its menu: taps on a grid laid over the screen.
#pragma once

#include <cstdint>

namespace skl {

inline constexpr int kTapGridSide = 10;

struct TapStep {
    uint8_t column, row;
    uint8_t tolerance;  // in cells, either way
};

// Clockwise through the corners from the top left, then top left again and twice in the middle.
inline constexpr TapStep kVersionPanelTaps[] = {{0, 0, 1}, {9, 0, 1}, {9, 9, 1}, {0, 9, 1},
                                                {0, 0, 1}, {5, 5, 1}, {5, 5, 1}};

// Bottom left and bottom right in turn, four times. The panel's own buttons are at the top.
inline constexpr TapStep kMenuTaps[] = {{0, 9, 1}, {9, 9, 1}, {0, 9, 1}, {9, 9, 1},
                                        {0, 9, 1}, {9, 9, 1}, {0, 9, 1}, {9, 9, 1}};

}  // namespace skl
