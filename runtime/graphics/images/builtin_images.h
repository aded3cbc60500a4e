// The images that are part of the runtime itself: particle shapes and the debug font. They are drawn by code,
// on first use.
#pragma once

#include <cstdint>

#include "runtime/graphics/images/bitmap.h"

namespace skl {

struct PlatformTexture;

inline constexpr int kFirstParticleImage = 1;
inline constexpr int kParticleShapeCount = 14;
inline constexpr int kDebugFontImage = 15;
inline constexpr int kParticleFallbackImage = 16;
inline constexpr int kEmbeddedImageCount = 17;

// Empty for an index that names no image.
TBitmap EmbeddedImage_Draw(int index);
// A texture without a slot, or null.
PlatformTexture* EmbeddedImage_CreateTexture(int index);

inline constexpr int kDebugFontWidth = 256;
inline constexpr int kDebugFontHeight = 128;
inline constexpr int kDebugFontFirstCharacter = 32;
inline constexpr int kDebugFontLastCharacter = 136;

// Where a character is in the debug font's image. The width is also its advance.
struct DebugGlyph {
    uint8_t x, y, width, height;
};
DebugGlyph DebugFont_Glyph(int character);
TBitmap DebugFont_Draw();

}  // namespace skl
