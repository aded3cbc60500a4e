#include "tools/pack/writer/fonts.h"

#include "runtime/base/numeric.h"
#include "tools/pack/writer/textures.h"

namespace pack {
namespace {

constexpr int kFirstVersionWithMetrics = 17;

void write_glyph(ImageWriter& out, const Glyph& glyph) {
    out.u16(glyph.character);
    for (const int16_t field : {glyph.x, glyph.y, glyph.width, glyph.height, glyph.shift, glyph.offset})
        out.i16(field);
    out.u16(glyph.kerning.size());
    for (const Kerning& pair : glyph.kerning) out.write(pair);
}

void write_font(ImageWriter& out, const Font& font, bool with_metrics) {
    out.text(font.name);
    out.text(font.family);
    with_metrics ? out.f32(font.size) : out.i32(skl::to_int(font.size));
    out.bool32(font.bold);
    out.bool32(font.italic);
    out.u32(font.glyphs.empty() ? 0 : font.glyphs.front().character);
    out.u32(font.glyphs.empty() ? 0 : font.glyphs.back().character);
    write_entry_offset(out, font.page_entry);
    out.f32(font.scale_x);
    out.f32(font.scale_y);
    if (with_metrics) {
        for (const int metric : {font.ascender_offset, font.ascender, font.sdf_spread}) out.i32(metric);
    }
    out.list_of(font.glyphs, [&](const Glyph& glyph) { write_glyph(out, glyph); });
}

}  // namespace

void write_fonts(ImageWriter& image, const std::vector<Font>& fonts, int format_version) {
    image.chunk("FONT", [&] {
        image.list_of(fonts, [&](const Font& font) {
            if (!font.name.empty()) write_font(image, font, format_version >= kFirstVersionWithMetrics);
        });
    });
}

}  // namespace pack
