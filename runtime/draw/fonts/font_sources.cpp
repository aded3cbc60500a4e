// The ways in which a font is made: from the data file, a sprite or a TrueType file, and the default fonts.
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/data/game_data.h"
#include "runtime/draw/font_table.h"
#include "runtime/draw/fonts/font.h"
#include "runtime/graphics/images/builtin_images.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/platform/fonts.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr int kFirstVersionWithMetrics = 17;
constexpr int kLastKernedCharacter = 255;

FontGlyph read_glyph(DataReader record) {
    FontGlyph glyph{record.u16(), record.i16(), record.i16(), record.i16(),
                    record.i16(), record.i16(), record.i16()};
    for (int pairs = record.i16(); pairs > 0; --pairs) glyph.kerning.push_back({record.u16(), record.i16()});
    return glyph;
}

// On a reduced page a frame has fewer pixels than it is drawn with.
RectF drawn_bounds(const CSprite& sprite, int frame) {
    RectF bounds = sprite.GetFrameBounds(frame);
    if (const TexturePageEntry* entry = sprite.GetFrameTexture(frame)) {
        bounds.right = bounds.left + entry->target_width;
    }
    return bounds;
}

FontGlyph frame_glyph(const CSprite& sprite, int frame, char32_t character, bool proportional,
                      int separation) {
    const RectF bounds =
        proportional ? drawn_bounds(sprite, frame) : RectF{0, 0, static_cast<float>(sprite.width), 0};
    return {.character = static_cast<char16_t>(character),
            .w = static_cast<int16_t>(frame),
            .h = static_cast<int16_t>(sprite.height),
            .shift = static_cast<int16_t>(to_int(bounds.right - bounds.left + separation)),
            .offset = static_cast<int16_t>(to_int(-bounds.left))};
}

// As wide as the widest glyph.
FontGlyph space_for(const std::vector<FontGlyph>& glyphs, int height) {
    FontGlyph space{.character = ' ',
                    .w = static_cast<int16_t>(glyphs.size()),
                    .h = static_cast<int16_t>(height),
                    .shift = -999};
    for (const FontGlyph& glyph : glyphs) space.shift = std::max(space.shift, glyph.shift);
    return space;
}

std::unique_ptr<TrueTypeFace> open_face(const std::string& file, float size) {
    std::string path = LoadSave_FindFile(file);
    if (path.empty()) path = Font_FindSystemFile(file);
    if (!path.empty()) return TrueTypeFace::Open(path, file, size);
    g_DebugConsole.Output("FreeType :: unable to find font file %s\n", file.c_str());
    return nullptr;
}

// No larger than it takes to give each glyph a few cells.
int cache_side(const TrueTypeFace& face, size_t glyph_count) {
    constexpr int kCellsPerGlyph = 4;
    constexpr int kCellMargin = 4;
    constexpr int kSmallestSide = 16;
    const int64_t cell_area =
        std::max((face.LineSpacing() + kCellMargin) * (face.WidestAdvance() + kCellMargin), 1);
    int64_t side = std::min(Font_Settings().texture_page_size, GR_D3D_GetMaxTextureSize());
    while (side * side / cell_area > kCellsPerGlyph * static_cast<int64_t>(glyph_count)) side /= 2;
    return std::max(static_cast<int>(side), kSmallestSide);
}

}  // namespace

void CFontSK::SetGlyphs(std::vector<FontGlyph> unsorted) {
    glyphs = std::move(unsorted);
    std::stable_sort(glyphs.begin(), glyphs.end(),
                     [](const FontGlyph& a, const FontGlyph& b) { return a.character < b.character; });
    for (const FontGlyph& glyph : glyphs) lineHeight = std::max<int>(lineHeight, glyph.h);
}

void CFontSK::AdoptTexture(int slot, int width, int height) {
    textureSlot = slot;
    ownedEntry = TexturePage_NewEntry(TexturePage_WholeTexture(slot, width, height));
    pageEntry = ownedEntry.get();
}

std::unique_ptr<CFontSK> CFontSK::FromChunk(DataReader record) {
    const bool has_metrics = g_GameData.header.format_version >= kFirstVersionWithMetrics;
    auto font = std::make_unique<CFontSK>();
    font->name = record.text();
    font->size = has_metrics ? std::fabs(record.f32()) : static_cast<float>(record.i32());
    font->bold = record.bool32();
    font->italic = record.bool32();
    font->firstChar = record.u16();
    record.skip(2);  // the character set and the anti-aliasing that the glyphs were made with
    font->lastChar = record.i32();
    font->pageEntry = TexturePage_ReadEntry(record);
    font->scaleX = record.f32();
    font->scaleY = record.f32();
    if (has_metrics) {
        font->ascenderOffset = record.i32();
        font->ascender = record.i32();
        font->sdfSpread = record.i32();
        font->sdfEnabled = font->sdfSpread > 0;
    }
    std::vector<FontGlyph> glyphs;
    for (const DataReader& glyph : record.list()) glyphs.push_back(read_glyph(glyph));
    font->SetGlyphs(std::move(glyphs));
    return font;
}

std::unique_ptr<CFontSK> CFontSK::FromSprite(int sprite_index, std::u32string_view characters,
                                             bool proportional, int separation) {
    const CSprite* sprite = Sprite_Get(sprite_index);
    if (!sprite || !(sprite->artwork || sprite->GetFrameTexture(0))) return nullptr;

    std::vector<FontGlyph> glyphs;
    for (int frame = 0; frame < sprite->num_subimages && frame < std::ssize(characters); ++frame) {
        glyphs.push_back(frame_glyph(*sprite, frame, characters[frame], proportional, separation));
    }
    if (characters.find(U' ') == characters.npos) glyphs.push_back(space_for(glyphs, sprite->height));
    if (glyphs.empty()) return nullptr;

    auto font = std::make_unique<CFontSK>();
    font->name = sprite->name;
    font->spriteIndex = sprite_index;
    font->SetGlyphs(std::move(glyphs));
    font->firstChar = font->glyphs.front().character;
    font->lastChar = font->firstChar + static_cast<int>(font->glyphs.size());
    return font;
}

std::unique_ptr<CFontSK> CFontSK::FromTrueType(const std::string& file, float size, int first, int last) {
    std::unique_ptr<TrueTypeFace> face = open_face(file, size);
    if (!face) return nullptr;
    std::u16string characters = face->Characters();
    const int side = cache_side(*face, characters.size() + 1);
    if (characters.find(u' ') == characters.npos) characters += u' ';

    std::vector<FontGlyph> glyphs;
    glyphs.reserve(characters.size());
    for (const char16_t character : characters) {
        glyphs.push_back({.character = character,
                          .x = FontGlyph::kNotCached,
                          .y = FontGlyph::kNotCached,
                          .measured = false});
    }

    auto font = std::make_unique<CFontSK>();
    font->name = file;
    font->size = size;
    font->firstChar = std::max(first, 0);
    font->lastChar = std::min(last, kLastKernedCharacter);
    font->antialias = Font_Settings().antialias;
    font->SetGlyphs(std::move(glyphs));
    font->lineHeight = face->LineSpacing();
    font->textureSlot = GR_Texture_CreateBlank(side, side, false, SurfaceFormat::Rgba8Unorm);
    if (!GR_Texture_GetPlatformTexture(font->textureSlot)) {
        Error_Raise("Couldn't initialise glyph cache due to missing texture");
        return nullptr;
    }
    font->glyphCache = std::make_unique<GlyphCache>(std::move(face), font->textureSlot);
    return font;
}

// Without the default font's file, the debug font at least keeps text measurable.
std::unique_ptr<CFontSK> CFontSK::Default() {
    std::unique_ptr<CFontSK> font = Data_LayerMode() ? BakeDefault() : nullptr;
    return font ? std::move(font) : LegacyDefault();
}

std::unique_ptr<CFontSK> CFontSK::BakeDefault() {
    constexpr char kFile[] = "DejaVuSansMono-Bold.ttf";
    constexpr int kColumns = 16, kRows = 6, kCellWidth = 16, kCellHeight = 24, kMargin = 2;

    auto font = std::make_unique<CFontSK>();
    font->name = kFile;
    font->size = 11;
    font->bold = true;
    font->lastChar = font->firstChar + kColumns * kRows - 1;
    const std::string path = Font_FindSystemFile(kFile);
    const auto face = path.empty() ? nullptr : TrueTypeFace::Open(path, kFile, font->size);
    if (!face) return nullptr;

    TBitmap atlas(kColumns * kCellWidth, kRows * kCellHeight, kGlyphBackground);
    std::vector<FontGlyph> glyphs;
    for (int cell = 0; cell < kColumns * kRows; ++cell) {
        FontGlyph glyph{.character = static_cast<char16_t>(font->firstChar + cell),
                        .x = static_cast<int16_t>(cell % kColumns * kCellWidth + kMargin),
                        .y = static_cast<int16_t>(cell / kColumns * kCellHeight + kMargin)};
        if (const std::optional<TBitmap> image = face->Render(glyph, {}))
            atlas.Paste(*image, glyph.x, glyph.y);
        glyphs.push_back(glyph);
    }
    font->SetGlyphs(std::move(glyphs));
    font->AdoptTexture(GR_Texture_CreateFromBitmap(atlas), atlas.width, atlas.height);
    return font;
}

std::unique_ptr<CFontSK> CFontSK::LegacyDefault() {
    auto font = std::make_unique<CFontSK>();
    font->name = "debug";
    font->size = 10;
    font->firstChar = kDebugFontFirstCharacter;
    font->lastChar = kDebugFontLastCharacter;
    font->texelInset = 0.5f;

    std::vector<FontGlyph> glyphs;
    for (char16_t character = kDebugFontFirstCharacter; character <= kDebugFontLastCharacter; ++character) {
        const DebugGlyph place = DebugFont_Glyph(character);
        glyphs.push_back({character, place.x, place.y, place.width, place.height, place.width});
    }
    font->SetGlyphs(std::move(glyphs));
    font->AdoptTexture(GR_Texture_CreateFromBitmap(DebugFont_Draw()), kDebugFontWidth, kDebugFontHeight);
    return font;
}

}  // namespace skl
