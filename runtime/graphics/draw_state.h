// The current colour and alpha, which shapes, text, sprites and surfaces are drawn with.
#pragma once

#include <array>
#include <cstdint>

#include "runtime/base/colour.h"

namespace skl {

class CInstance;

// The instance on whose behalf a sprite is being drawn or measured; null between draws.
inline CInstance* g_DrawInstance = nullptr;

struct DrawState {
    uint32_t colour = kAlphaMask;  // packed
    uint32_t alpha = 255;          // what the next Draw_SetColour packs
    uint32_t default_colour = 0xFFFFFFFF;
    bool corner_ids = false;  // quads tell shaders which corner a vertex is
};
inline DrawState g_DrawState;

// The colour with the current alpha.
inline uint32_t Draw_Pack(uint32_t colour) { return (colour & kColourMask) | g_DrawState.alpha << 24; }

inline void Draw_SetColour(uint32_t colour) { g_DrawState.colour = Draw_Pack(colour); }
inline uint32_t Draw_GetColour() { return g_DrawState.colour; }
inline float Draw_GetAlpha() { return g_DrawState.alpha / 255.0f; }

// Gives the new packed colour.
inline uint32_t Draw_SetAlpha(float alpha) {
    g_DrawState.alpha = Graphics_AlphaToByte(alpha);
    return g_DrawState.colour = Draw_Pack(g_DrawState.colour);
}

// Top-left, top-right, bottom-right, bottom-left.
using QuadColours = std::array<uint32_t, 4>;

// While corner ids are on, stores each corner's number in the lowest bits of its red and its blue.
inline QuadColours Draw_MarkCorners(QuadColours colours) {
    constexpr uint32_t kRedBit = 0x1;
    constexpr uint32_t kBlueBit = 0x10000;
    if (!g_DrawState.corner_ids) return colours;
    for (uint32_t corner = 0; corner < colours.size(); ++corner) {
        colours[corner] &= ~(kRedBit | kBlueBit);
        colours[corner] |= (corner & 1 ? kRedBit : 0) | (corner & 2 ? kBlueBit : 0);
    }
    return colours;
}

inline QuadColours Draw_QuadColours(uint32_t colour, float alpha) {
    const uint32_t packed = Colour_WithAlpha(colour, alpha);
    return Draw_MarkCorners({packed, packed, packed, packed});
}

}  // namespace skl
