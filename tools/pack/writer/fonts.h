// The chunk FONT: fonts whose glyphs lie on a texture page.
#pragma once

#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

struct Kerning {
    uint16_t previous = 0;
    int16_t adjustment = 0;
};

// The position is relative to the font's page entry.
struct Glyph {
    uint16_t character = 0;
    int16_t x = 0;
    int16_t y = 0;
    int16_t width = 0;
    int16_t height = 0;
    int16_t shift = 0;
    int16_t offset = 0;
    std::vector<Kerning> kerning{};  // ascending
};

struct Font {
    std::string name{};  // a font without one leaves its slot empty
    std::string family{};
    float size = 12;
    bool bold = false;
    bool italic = false;
    int page_entry = 0;
    float scale_x = 1;
    float scale_y = 1;
    int ascender_offset = 0;
    int ascender = 0;
    int sdf_spread = 0;
    std::vector<Glyph> glyphs{};  // ascending
};

void write_fonts(ImageWriter& image, const std::vector<Font>& fonts, int format_version = 17);

}  // namespace pack
