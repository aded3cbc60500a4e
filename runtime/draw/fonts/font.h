// CFontSK: a set of glyphs, whose images lie on a texture page, in a sprite's frames or in a glyph cache.
#pragma once

#include <string_view>

#include "runtime/data/reader.h"
#include "runtime/draw/fonts/glyph_cache.h"
#include "runtime/graphics/textures/texture_slots.h"

namespace skl {

class CFontSK {
public:
    static constexpr int kNoSprite = -1;

    // font_sources.cpp. Null for a font that cannot be made.
    static std::unique_ptr<CFontSK> FromChunk(DataReader record);  // from behind the asset's name
    static std::unique_ptr<CFontSK> FromSprite(int sprite, std::u32string_view characters, bool proportional,
                                               int separation);
    static std::unique_ptr<CFontSK> FromTrueType(const std::string& file, float size, int first, int last);
    static std::unique_ptr<CFontSK> Default();

    CFontSK() = default;
    CFontSK(const CFontSK&) = delete;
    CFontSK& operator=(const CFontSK&) = delete;
    ~CFontSK();

    // A character that the font lacks gives the replacement glyph, or null when it lacks that too.
    // Renders a TrueType glyph; one that cannot be rendered is left without an image.
    const FontGlyph* FindGlyph(char32_t character);
    const std::vector<FontGlyph>& AllGlyphs();

    // The adjustment, or 0.
    static int FindKerning(char16_t previous, const FontGlyph& glyph);

    // Widths leave kerning out. Only GlyphAdvance is unscaled.
    int GlyphAdvance(char32_t character);
    int LineHeight() const;
    int TextWidth(std::u32string_view text, float spacing = 0);
    // Of the first `count` characters, with spacing behind the last if the text goes on.
    float TextWidthN(std::u32string_view text, size_t count, float spacing);

    // Both change only a font with a glyph cache.
    void EnableSdf(bool enabled);
    void SetSdfSpread(int spread);
    bool HasGlyphCache() const { return glyphCache != nullptr; }

    TextureValue GetTexture() const { return {pageEntry ? pageEntry->page : textureSlot, pageEntry}; }

    std::string name;  // of the family, the file or the sprite
    float size = 12;
    bool bold = false, italic = false;
    int firstChar = 32, lastChar = 128;
    bool antialias = true;

    int lineHeight = 0;
    int ascenderOffset = 0, ascender = 0;
    float scaleX = 1, scaleY = 1;
    float texelInset = 0;  // widens every quad
    bool sdfEnabled = false;
    int sdfSpread = Font_CurrentSdfSpread();

    int spriteIndex = kNoSprite;
    TexturePageEntry* pageEntry = nullptr;

private:
    static std::unique_ptr<CFontSK> BakeDefault();
    static std::unique_ptr<CFontSK> LegacyDefault();

    FontGlyph* Lookup(char32_t character);
    FontGlyph& Measured(FontGlyph& glyph);
    void SetGlyphs(std::vector<FontGlyph> unsorted);
    void AdoptTexture(int slot, int width, int height);

    std::vector<FontGlyph> glyphs;  // ascending; the cache points into it
    std::unique_ptr<GlyphCache> glyphCache;
    int textureSlot = kNoTexture;  // owned
    OwnedPageEntry ownedEntry;
};

}  // namespace skl
