// Draws the debug font's image from a monospaced system font, one character to each cell of a grid.
#include <ft2build.h>
#include FT_FREETYPE_H

#include "runtime/core/reports/console.h"
#include "runtime/graphics/images/builtin_images.h"
#include "runtime/platform/fonts.h"

namespace skl {
namespace {

constexpr int kPixelSize = 13;
constexpr int kBaseline = 12;
constexpr uint8_t kGlyphWidth = 8;
constexpr uint8_t kGlyphHeight = 16;

// The gap keeps filtering from reaching a neighbour.
constexpr int kCellWidth = kGlyphWidth + 2;
constexpr int kCellHeight = kGlyphHeight + 2;
constexpr int kColumns = kDebugFontWidth / kCellWidth;

TBitmap draw_glyph(const FT_GlyphSlotRec& glyph) {
    TBitmap cell(kGlyphWidth, kGlyphHeight, kColourWhite);
    for (int y = 0; y < static_cast<int>(glyph.bitmap.rows); ++y) {
        for (int x = 0; x < static_cast<int>(glyph.bitmap.width); ++x) {
            const int column = x + glyph.bitmap_left;
            const int row = y + kBaseline - glyph.bitmap_top;
            if (!cell.contains(column, row)) continue;
            cell.at(column, row) =
                Pixel_WithAlpha(kColourWhite, glyph.bitmap.buffer[y * glyph.bitmap.pitch + x]);
        }
    }
    return cell;
}

}  // namespace

DebugGlyph DebugFont_Glyph(int character) {
    const bool known = character >= kDebugFontFirstCharacter && character <= kDebugFontLastCharacter;
    const int cell = known ? character - kDebugFontFirstCharacter : 0;
    return {static_cast<uint8_t>(cell % kColumns * kCellWidth + 1),
            static_cast<uint8_t>(cell / kColumns * kCellHeight + 1), kGlyphWidth, kGlyphHeight};
}

TBitmap DebugFont_Draw() {
    TBitmap image(kDebugFontWidth, kDebugFontHeight, kColourWhite);
    FreeType freetype;
    const FT_Face face = freetype.open(kMonospacedFontFile, kPixelSize);
    if (!face) {
        g_DebugConsole.Output("The debug font is blank: %s could not be loaded\n", kMonospacedFontFile);
        return image;
    }
    for (int character = kDebugFontFirstCharacter; character <= kDebugFontLastCharacter; ++character) {
        if (FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_NO_BITMAP) != 0) continue;
        const DebugGlyph place = DebugFont_Glyph(character);
        image.Paste(draw_glyph(*face->glyph), place.x, place.y);
    }
    return image;
}

}  // namespace skl
