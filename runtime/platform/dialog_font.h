// Plain text on an SDL surface in the system's own fonts, for dialogs. Only for other files of this folder.
#pragma once

#include <string>
#include <vector>

#include "runtime/platform/fonts.h"

struct FT_GlyphSlotRec_;
struct SDL_Surface;

namespace skl {

class DialogFont {
public:
    static constexpr int kLineHeight = 20;

    DialogFont();

    int width(std::u32string_view text) const;

    // Breaks at line ends, and before a word that would pass the width. What comes after the last line is
    // left out.
    std::vector<std::u32string> wrap(std::u32string_view text, int most_width, size_t most_lines) const;

    // In black, within the clipping rectangle of a surface of 32 bits a pixel.
    void draw(SDL_Surface& surface, int x, int top, std::u32string_view text) const;

private:
    // Null when no font has the character.
    const FT_GlyphSlotRec_* glyph(char32_t character) const;

    FreeType freetype_;
    std::vector<FT_FaceRec_*> faces_;
};

}  // namespace skl
