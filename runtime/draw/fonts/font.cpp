#include "runtime/draw/fonts/font.h"

#include <utility>

namespace skl {
namespace {

constexpr char32_t kReplacementCharacter = 0x25AF;  // a white rectangle

}  // namespace

CFontSK::~CFontSK() {
    if (textureSlot != kNoTexture) GR_Texture_Free(textureSlot);
}

FontGlyph* CFontSK::Lookup(char32_t character) {
    const auto found = std::partition_point(
        glyphs.begin(), glyphs.end(), [=](const FontGlyph& glyph) { return glyph.character < character; });
    if (found != glyphs.end() && found->character == character) return &Measured(*found);
    return character == kReplacementCharacter ? nullptr : Lookup(kReplacementCharacter);
}

// A face for Chinese has tens of thousands of glyphs, and measuring them all would hold up the start.
FontGlyph& CFontSK::Measured(FontGlyph& glyph) {
    if (!glyph.measured) glyphCache->face().Measure(glyph, firstChar, lastChar);
    return glyph;
}

const FontGlyph* CFontSK::FindGlyph(char32_t character) {
    FontGlyph* glyph = Lookup(character);
    if (!glyph || !glyphCache || !glyph->has_image()) return glyph;
    const GlyphRendering rendering{antialias, sdfEnabled ? std::optional(sdfSpread) : std::nullopt};
    if (!glyphCache->CacheGlyph(*glyph, rendering)) glyph->w = 0;
    return glyph;
}

const std::vector<FontGlyph>& CFontSK::AllGlyphs() {
    for (FontGlyph& glyph : glyphs) Measured(glyph);
    return glyphs;
}

int CFontSK::FindKerning(char16_t previous, const FontGlyph& glyph) {
    const auto found = std::partition_point(glyph.kerning.begin(), glyph.kerning.end(),
                                            [=](KerningPair pair) { return pair.previous < previous; });
    return found != glyph.kerning.end() && found->previous == previous ? found->adjustment : 0;
}

int CFontSK::GlyphAdvance(char32_t character) {
    const FontGlyph* glyph = Lookup(character);
    return glyph ? glyph->shift : 0;
}

int CFontSK::LineHeight() const { return to_int(lineHeight * scaleY); }

int CFontSK::TextWidth(std::u32string_view text, float spacing) {
    int width = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        width = to_int(GlyphAdvance(text[i]) * scaleX + width);
        if (i + 1 < text.size()) width = to_int(width + spacing);
    }
    return width;
}

float CFontSK::TextWidthN(std::u32string_view text, size_t count, float spacing) {
    float width = 0;
    for (size_t i = 0; i < count && i < text.size(); ++i) {
        width += GlyphAdvance(text[i]) * scaleX;
        if (i + 1 < text.size()) width += spacing;
    }
    return width;
}

void CFontSK::EnableSdf(bool enabled) {
    if (glyphCache && std::exchange(sdfEnabled, enabled) != enabled) glyphCache->Reset();
}

void CFontSK::SetSdfSpread(int spread) {
    if (glyphCache && std::exchange(sdfSpread, spread) != spread && sdfEnabled) glyphCache->Reset();
}

}  // namespace skl
