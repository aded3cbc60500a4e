#include "runtime/draw/fonts/truetype.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_BITMAP_H
#include FT_MODULE_H

#include "runtime/base/scope.h"
#include "runtime/core/reports/console.h"
#include "runtime/platform/fonts.h"

namespace skl {
namespace {

constexpr int kDotsPerInch = 96;
constexpr int kUnitsPerPixel = 64;
constexpr FT_ULong kLastCharacter = 0xFFFF;
constexpr char kSdfModule[] = "bsdf";
constexpr char kSdfProperty[] = "spread";

struct Rasteriser : FreeType {
    Rasteriser() {
        if (const FT_Error error = start_error()) {
            g_DebugConsole.Output("Error while initialising FreeType %d\n", error);
        } else if (const FT_Error missing =
                       FT_Property_Get(library(), kSdfModule, kSdfProperty, &first_spread)) {
            g_DebugConsole.Output("Couldn't get SDF spread value from FreeType %d\n", missing);
        }
        spread = first_spread;
    }

    bool set_spread(int wanted) {
        if (wanted != spread && FT_Property_Set(library(), kSdfModule, kSdfProperty, &wanted) != 0)
            return false;
        spread = wanted;
        return true;
    }

    FT_Int first_spread = 8;
    int spread;
};

// Never destroyed: fonts in static tables close their faces at exit.
Rasteriser& freetype() {
    static Rasteriser& instance = *new Rasteriser;
    return instance;
}

int16_t pixels_up(FT_Pos units) { return static_cast<int16_t>((units + kUnitsPerPixel - 1) >> 6); }

bool failed(FT_Error error, const std::string& action) {
    if (error)
        g_DebugConsole.Output("FreeType :: error = %08x(%d) :: Unable to %s\n", error, error, action.c_str());
    return error != 0;
}

// Whatever its pixel mode, with `top` empty rows above it.
std::optional<TBitmap> to_image(const FT_Bitmap& source, int top) {
    FT_Bitmap levels;
    FT_Bitmap_Init(&levels);
    const ScopeExit release([&] { FT_Bitmap_Done(freetype().library(), &levels); });
    if (FT_Bitmap_Convert(freetype().library(), &source, &levels, 1) != 0) return std::nullopt;

    const int step = 255 / std::max(levels.num_grays - 1, 1);
    const int rows = static_cast<int>(levels.rows);
    TBitmap image(static_cast<int>(levels.width), top + rows, kGlyphBackground);
    for (int y = 0; y < rows; ++y) {
        const int stored_row = levels.pitch < 0 ? rows - 1 - y : y;
        for (int x = 0; x < image.width; ++x) {
            const int level = levels.buffer[stored_row * std::abs(levels.pitch) + x];
            image.at(x, top + y) = Pixel_WithAlpha(kColourWhite, static_cast<uint8_t>(level * step));
        }
    }
    return image;
}

}  // namespace

std::unique_ptr<TrueTypeFace> TrueTypeFace::Open(const std::string& path, const std::string& file,
                                                 float size) {
    std::unique_ptr<TrueTypeFace> opened(new TrueTypeFace(file));
    FT_Face& face = opened->face_;
    // FreeType maps the file, so of a large font only the glyphs in use take memory.
    if (failed(FT_New_Face(freetype().library(), path.c_str(), 0, &face), "open font file " + file) ||
        failed(FT_Set_Char_Size(face, 0, to_int(size * kUnitsPerPixel), kDotsPerInch, kDotsPerInch),
               "set font pixel size") ||
        failed(FT_Select_Charmap(face, FT_ENCODING_UNICODE), "select unicode font character map")) {
        return nullptr;
    }
    return opened;
}

TrueTypeFace::~TrueTypeFace() { FT_Done_Face(face_); }

std::u16string TrueTypeFace::Characters() const {
    std::u16string characters;
    FT_UInt index = 0;
    for (FT_ULong code = FT_Get_First_Char(face_, &index); index != 0 && code <= kLastCharacter;
         code = FT_Get_Next_Char(face_, code, &index)) {
        characters += static_cast<char16_t>(code);
    }
    return characters;
}

int TrueTypeFace::LineSpacing() const { return pixels_up(face_->size->metrics.height); }
int TrueTypeFace::WidestAdvance() const { return pixels_up(face_->size->metrics.max_advance); }

void TrueTypeFace::Measure(FontGlyph& glyph, int first, int last) {
    glyph.measured = true;
    const FT_UInt index = FT_Get_Char_Index(face_, glyph.character);
    if (FT_Load_Glyph(face_, index, FT_LOAD_DEFAULT) != 0) return;
    const FT_Glyph_Metrics& metrics = face_->glyph->metrics;
    glyph.shift = pixels_up(metrics.horiAdvance);
    if (glyph.character == ' ') {
        glyph.x = glyph.y = 0;
    } else {
        glyph.w = pixels_up(metrics.width);
        glyph.h = pixels_up(face_->size->metrics.ascender + metrics.height - metrics.horiBearingY);
        glyph.offset = pixels_up(metrics.horiBearingX);
    }

    if (!FT_HAS_KERNING(face_) || glyph.character < first || glyph.character > last) return;
    for (int previous = first; previous <= last; ++previous) {
        const FT_UInt previous_index = FT_Get_Char_Index(face_, previous);
        FT_Vector kerning{};
        if (previous_index == 0 ||
            FT_Get_Kerning(face_, previous_index, index, FT_KERNING_DEFAULT, &kerning) != 0)
            continue;
        if (kerning.x != 0) glyph.kerning.push_back({static_cast<char16_t>(previous), pixels_up(kerning.x)});
    }
}

std::optional<TBitmap> TrueTypeFace::Render(FontGlyph& glyph, const GlyphRendering& rendering) {
    const FT_GlyphSlot slot = face_->glyph;
    if (FT_Load_Char(face_, glyph.character, FT_LOAD_DEFAULT) != 0 ||
        FT_Render_Glyph(slot, rendering.antialias ? FT_RENDER_MODE_NORMAL : FT_RENDER_MODE_MONO) != 0) {
        return std::nullopt;
    }
    if (rendering.sdf_spread) {
        if (!freetype().set_spread(*rendering.sdf_spread)) {
            g_DebugConsole.Output("Could not set spread value of %d for SDF rendering of font %s\n",
                                  *rendering.sdf_spread, file_.c_str());
        }
        if (FT_Render_Glyph(slot, FT_RENDER_MODE_SDF) != 0) return std::nullopt;
    }

    const int top = std::max<int>(pixels_up(face_->size->metrics.ascender - slot->metrics.horiBearingY), 0);
    std::optional<TBitmap> image = to_image(slot->bitmap, top);
    if (!image) return std::nullopt;
    glyph.w = static_cast<int16_t>(image->width);
    glyph.h = static_cast<int16_t>(image->height);
    glyph.shift = pixels_up(slot->advance.x);
    glyph.offset = pixels_up(slot->metrics.horiBearingX);
    return image;
}

int Font_CurrentSdfSpread() { return freetype().spread; }
void Font_ResetSdfSpread() { freetype().set_spread(freetype().first_spread); }

}  // namespace skl
