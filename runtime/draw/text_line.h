// Draws one line of text: glyph quads for most fonts, frames for a sprite font.
#pragma once

#include <string_view>

#include "runtime/graphics/textures/quads.h"

namespace skl {

class CFontSK;

// (x, y) is the top-left of the line. Gradients run from the line's start to its end.
void Font_DrawLine(CFontSK& font, float x, float y, std::u32string_view text, uint32_t colour, float alpha);
void Font_DrawLineColour(CFontSK& font, float x, float y, std::u32string_view text,
                         const QuadColours& colours, float alpha);

// The angle is in degrees, and the scales multiply the font's own.
void Font_DrawLineTransformed(CFontSK& font, const QuadTransform& at, std::u32string_view text,
                              uint32_t colour, float alpha);
void Font_DrawLineTransformedColour(CFontSK& font, const QuadTransform& at, std::u32string_view text,
                                    const QuadColours& colours, float alpha);

// With more room behind every character, and behind every space.
void Font_DrawTrackLine(CFontSK& font, float x, float y, std::u32string_view text, uint32_t colour,
                        float alpha, float character_spacing, float space_extra);

}  // namespace skl
