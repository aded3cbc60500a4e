// One character of a font: where its image is, and how it moves the pen.
#pragma once

#include <cstdint>
#include <vector>

namespace skl {

// Moves the pen before the glyph is drawn, when it follows this character.
struct KerningPair {
    char16_t previous = 0;
    int16_t adjustment = 0;
};

struct FontGlyph {
    static constexpr int16_t kNotCached = -1;

    bool has_image() const { return w > 0 && h > 0; }

    char16_t character = 0;
    int16_t x = 0, y = 0;                // in the font's page entry or glyph cache
    int16_t w = 0;                       // in a sprite font, the frame instead
    int16_t h = 0;                       // from the top of the line
    int16_t shift = 0;                   // to the next pen position
    int16_t offset = 0;                  // from the pen to the image
    bool measured = true;                // a TrueType glyph is measured when it is first looked up
    std::vector<KerningPair> kerning{};  // ascending
};

}  // namespace skl
