// The overlay's text and rectangles, for use inside a WindowOverlay. Colours are 0xAABBGGRR, and the drawing
// functions give the width that they drew.
#pragma once

#include <cstdint>
#include <string_view>

#include "runtime/base/rect.h"
#include "runtime/base/vector.h"

namespace skl {

inline constexpr uint32_t kDebugWhite = 0xFFFFFFFF, kDebugBlack = 0xFF000000;

// A tab moves on to a multiple of 64 pixels.
int Debug_DrawText(float x, float y, uint32_t colour, std::string_view text, Point scale = {1, 1});
int Debug_DrawTextOutlined(float x, float y, uint32_t outline, uint32_t colour, std::string_view text);
int Debug_DrawTextCentred(float y, int width, uint32_t colour, std::string_view text);

int Debug_TextWidth(std::string_view text);
int Debug_LineHeight();

// Successive ones share a batch.
void Debug_DrawRect(const RectF& area, uint32_t colour, float depth = 0);

// The font's texture is made by the first text, and must go before the graphics do.
void Debug_FreeFont();

}  // namespace skl
