// Drawing and measuring text in the current font and alignment.
#pragma once

#include <string_view>

#include "runtime/graphics/draw_state.h"

namespace skl {

class CFontSK;

inline constexpr int kDefaultFont = -1;
inline constexpr int kFontLineHeight = -1;  // as a separation
inline constexpr int kNoWrap = -1;          // as a width

enum HorizontalAlignment { kAlignLeft, kAlignCentre, kAlignRight };
enum VerticalAlignment { kAlignTop, kAlignMiddle, kAlignBottom };

// A font that does not exist selects the default font, and an unknown alignment the left or the top.
void Text_SetFont(int font);
void Text_SetHAlign(int alignment);
void Text_SetVAlign(int alignment);
int Text_GetFont();
int Text_GetHAlign();
int Text_GetVAlign();
inline void Draw_SetFont(int font) { Text_SetFont(font); }
inline void Draw_SetHAlign(int alignment) { Text_SetHAlign(alignment); }

// The current font, or the default font when that has been deleted.
CFontSK& Text_SelectActiveFont();

// `separation` is the distance between lines, and `width` the width at which they wrap. Angles are in
// degrees. The forms without colours use the current colour and alpha.
void Text_Draw(float x, float y, std::string_view text, int separation = kFontLineHeight,
               int width = kNoWrap);
void Text_DrawColour(float x, float y, std::string_view text, int separation, int width,
                     const QuadColours& colours, float alpha);
void Text_DrawTransformed(float x, float y, std::string_view text, int separation, int width, float xscale,
                          float yscale, float angle);
void Text_DrawTransformedColour(float x, float y, std::string_view text, int separation, int width,
                                float xscale, float yscale, float angle, const QuadColours& colours,
                                float alpha);

int Text_Width(std::string_view text, int width = kNoWrap);
int Text_Height(std::string_view text, int separation = kFontLineHeight, int width = kNoWrap);

// For a restart: the default font, alignment, colour and alpha.
void Text_ResetState();

// Also deletes the default font.
void Text_Shutdown();

}  // namespace skl
