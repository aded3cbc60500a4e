#include "runtime/platform/dialog_font.h"

#include <SDL.h>
#include <ft2build.h>
#include FT_FREETYPE_H

namespace skl {
namespace {

constexpr int kPixelSize = 15;
constexpr int kUnitsPerPixel = 64;

void darken(SDL_Surface& surface, SDL_Point point, int coverage) {
    if (!SDL_PointInRect(&point, &surface.clip_rect)) return;
    uint8_t* pixel = static_cast<uint8_t*>(surface.pixels) + point.y * surface.pitch + point.x * 4;
    for (int channel = 0; channel < 3; ++channel) pixel[channel] = pixel[channel] * (255 - coverage) / 255;
}

}  // namespace

DialogFont::DialogFont() {
    for (const char* file : {kSansFontFile, kEastAsianFontFile}) {
        if (const FT_Face face = freetype_.open(file, kPixelSize)) faces_.push_back(face);
    }
}

const FT_GlyphSlotRec_* DialogFont::glyph(char32_t character) const {
    for (const FT_Face face : faces_) {
        const FT_UInt index = FT_Get_Char_Index(face, character);
        if (index != 0 && FT_Load_Glyph(face, index, FT_LOAD_RENDER | FT_LOAD_NO_BITMAP) == 0)
            return face->glyph;
    }
    return nullptr;
}

int DialogFont::width(std::u32string_view text) const {
    int total = 0;
    for (const char32_t character : text) {
        if (const auto* slot = glyph(character)) total += slot->advance.x / kUnitsPerPixel;
    }
    return total;
}

std::vector<std::u32string> DialogFont::wrap(std::u32string_view text, int most_width,
                                             size_t most_lines) const {
    std::vector<std::u32string> lines(1);
    for (const char32_t character : text) {
        if (lines.size() > most_lines) break;
        if (character == '\n') {
            lines.emplace_back();
            continue;
        }
        std::u32string& line = lines.back();
        line += character;
        if (width(line) <= most_width) continue;
        const size_t blank = line.rfind(' ');
        const size_t cut = blank == line.npos ? line.size() - 1 : blank + 1;
        std::u32string rest = line.substr(cut);
        line.resize(cut);
        lines.push_back(std::move(rest));
    }
    lines.resize(std::min(lines.size(), most_lines));
    return lines;
}

void DialogFont::draw(SDL_Surface& surface, int x, int top, std::u32string_view text) const {
    for (const char32_t character : text) {
        const auto* slot = glyph(character);
        if (!slot) continue;
        const FT_Bitmap& bitmap = slot->bitmap;
        const SDL_Point corner{x + slot->bitmap_left, top + kPixelSize - slot->bitmap_top};
        for (int row = 0; row < static_cast<int>(bitmap.rows); ++row) {
            for (int column = 0; column < static_cast<int>(bitmap.width); ++column) {
                darken(surface, {corner.x + column, corner.y + row},
                       bitmap.buffer[row * bitmap.pitch + column]);
            }
        }
        x += slot->advance.x / kUnitsPerPixel;
    }
}

}  // namespace skl
