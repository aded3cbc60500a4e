// A TrueType face at one size.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "runtime/base/bytes.h"
#include "runtime/draw/fonts/glyph.h"
#include "runtime/graphics/images/bitmap.h"

struct FT_FaceRec_;

namespace skl {

// White, and transparent: filtering at a glyph's edge must not darken it.
inline constexpr uint32_t kGlyphBackground = kColourWhite;

struct GlyphRendering {
    bool antialias = true;
    std::optional<int> sdf_spread{};  // makes a distance field
};

class TrueTypeFace {
public:
    // The size is in points at 96 dots per inch. Null after a line on the debug console, which names the
    // file.
    static std::unique_ptr<TrueTypeFace> Open(const std::string& path, const std::string& file, float size);
    ~TrueTypeFace();
    TrueTypeFace(const TrueTypeFace&) = delete;
    TrueTypeFace& operator=(const TrueTypeFace&) = delete;

    // Those below U+10000, ascending.
    std::u16string Characters() const;
    int LineSpacing() const;
    int WidestAdvance() const;

    // Fills in the size, the advance, the offset, and the kerning among the characters `first` to `last`.
    void Measure(FontGlyph& glyph, int first, int last);

    // The image from the top of the line down. Also corrects the glyph's size to the image's.
    std::optional<TBitmap> Render(FontGlyph& glyph, const GlyphRendering& rendering);

private:
    explicit TrueTypeFace(std::string file) : file_(std::move(file)) {}

    const std::string file_;
    FT_FaceRec_* face_ = nullptr;
};

// That of the last distance field, and what a new font starts with.
int Font_CurrentSdfSpread();
void Font_ResetSdfSpread();

}  // namespace skl
