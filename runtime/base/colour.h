// Colours: red in the lowest byte, then green and blue. A packed colour has its alpha in the top byte.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "runtime/base/numeric.h"

namespace skl {

inline constexpr uint32_t kColourMask = 0xFFFFFF;
inline constexpr uint32_t kAlphaMask = 0xFF000000;
inline constexpr uint32_t kColourWhite = 0xFFFFFF;
inline constexpr uint32_t kColourBlack = 0;

constexpr int Colour_GetRed(uint32_t colour) { return colour & 0xFF; }
constexpr int Colour_GetGreen(uint32_t colour) { return colour >> 8 & 0xFF; }
constexpr int Colour_GetBlue(uint32_t colour) { return colour >> 16 & 0xFF; }

constexpr uint32_t Colour_FromRGB(int red, int green, int blue) {
    return (red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16;
}

// Unmasked: a part outside 0 to 255 spills into its neighbours.
constexpr int32_t Colour_Make(uint32_t red, uint32_t green, uint32_t blue) {
    return static_cast<int32_t>(red + (green << 8) + (blue << 16));
}

// Truncates: 0.5 gives 127.
constexpr uint32_t Graphics_AlphaToByte(float alpha) { return std::clamp(to_int(alpha * 255), 0, 255); }

constexpr uint32_t Colour_WithAlpha(uint32_t colour, float alpha) {
    return (colour & kColourMask) | Graphics_AlphaToByte(alpha) << 24;
}

// Red, green, blue and alpha from 0 to 1.
constexpr std::array<float, 4> Colour_ToChannels(uint32_t packed) {
    return {Colour_GetRed(packed) / 255.0f, Colour_GetGreen(packed) / 255.0f, Colour_GetBlue(packed) / 255.0f,
            (packed >> 24) / 255.0f};
}

// Each from 0 to 255; a hue of 255 is a full turn.
struct ColourHSV {
    float hue = 0;
    float saturation = 0;
    float value = 0;
};

ColourHSV ColourHSV_Clamp(float hue, float saturation, float value);
ColourHSV Colour_ToHSV(uint32_t colour);
uint32_t Colour_FromHSV(ColourHSV hsv);

// Without alpha. An amount outside 0 to 1 makes the channels wrap around.
uint32_t Colour_Merge(uint32_t from, uint32_t to, float amount);

}  // namespace skl
