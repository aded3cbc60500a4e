// The font_* built-ins.
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/graphics/texture_queries.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/core/library/strings.h"
#include "runtime/core/values/array_operations.h"
#include "runtime/draw/font_table.h"
#include "runtime/draw/fonts/font.h"

namespace skl {
namespace {

constexpr int kLeastSpread = 2;
constexpr int kMostSpread = 32;

// -1 for a font that does not exist.
template <auto kField>
RValue field_of(int index) {
    const CFontSK* font = Font_Get(index);
    return font ? RValue(font->*kField) : RValue(-1);
}

CFontSK* textured_font(const Args& args) {
    CFontSK* font = Font_Get(args.int32(0));
    if (!font) Error_Raise("trying to get texture from non-existing font");
    return font;
}

// With a `change`, only a TrueType font will do.
CFontSK* sdf_font(const Args& args, const char* change = nullptr) {
    CFontSK* font = Font_Get(args.int32(0));
    if (!font) Error_Raise("%s() - font not found", args.function());
    if (!font || !change || font->HasGlyphCache()) return font;
    Error_Raise("%s() - %s for freetype fonts", args.function(), change);
    return nullptr;
}

void add_position(ZVObjectBase& info, const CFontSK& font, const FontGlyph& glyph) {
    info.SetMember("x", glyph.x + (font.pageEntry ? font.pageEntry->source_x : 0));
    info.SetMember("y", glyph.y + (font.pageEntry ? font.pageEntry->source_y : 0));
}

ZVObjectBase* describe(const CFontSK& font, const FontGlyph& glyph) {
    ZVObjectBase* info = Struct_Create();
    if (font.spriteIndex != CFontSK::kNoSprite) {
        info->SetMember("char", glyph.w);
        return info;
    }
    info->SetMember("char", glyph.character);
    add_position(*info, font, glyph);
    info->SetMember("w", glyph.w);
    info->SetMember("h", glyph.h);
    info->SetMember("shift", glyph.shift);
    info->SetMember("offset", glyph.offset);
    std::vector<RValue> kerning;
    for (const KerningPair& pair : glyph.kerning)
        kerning.insert(kerning.end(), {pair.previous, pair.adjustment});
    if (!kerning.empty()) info->SetMember("kerning", RValue_MakeArray(std::move(kerning)));
    return info;
}

}  // namespace

SKL_BUILTIN_GROUP(Fonts) {
    Builtin_Bind<Font_AddTrueType>("font_add");
    Builtin_Bind<Font_AddSprite>("font_add_sprite");
    Builtin_Bind<Font_AddSpriteExt>("font_add_sprite_ext");
    Builtin_Bind<Font_ReplaceSprite>("font_replace_sprite");
    Builtin_Bind<Font_ReplaceSpriteExt>("font_replace_sprite_ext");
    Builtin_Bind<Font_Delete>("font_delete");
    Builtin_Bind<Font_Exists>("font_exists");
    Builtin_Bind<Font_GetName>("font_get_name");
    Builtin_Bind<field_of<&CFontSK::size>>("font_get_size");
    Builtin_Bind<field_of<&CFontSK::bold>>("font_get_bold");
    Builtin_Bind<field_of<&CFontSK::italic>>("font_get_italic");
    Builtin_Bind<field_of<&CFontSK::firstChar>>("font_get_first");
    Builtin_Bind<field_of<&CFontSK::lastChar>>("font_get_last");
}

SKL_BUILTIN(font_add_enable_aa, 1) { Font_Settings().antialias = args.boolean(0); }

SKL_BUILTIN(font_get_fontname, 1) {
    const CFontSK* font = Font_Get(args.int32(0));
    result = font ? font->name : "";
}

SKL_BUILTIN(font_get_texture, 1) {
    if (const CFontSK* font = textured_font(args)) result = Texture_ToValue(font->GetTexture());
}

SKL_BUILTIN(font_get_uvs, 2) {
    const CFontSK* font = textured_font(args);
    if (!font) return;
    result = Texture_UVArray(font->pageEntry);
    Array_Resize(*result.array(), 4);
}

SKL_BUILTIN(font_cache_glyph, 2) {
    CFontSK* font = textured_font(args);
    const FontGlyph* glyph = font ? font->FindGlyph(args.uint32(1)) : nullptr;
    if (!glyph) return;
    result = Struct_Create();
    add_position(*result.object(), *font, *glyph);
}

SKL_BUILTIN(font_get_info, 1) {
    CFontSK* font = Font_Get(args.int32(0));
    if (!font) return;
    ZVObjectBase* glyphs = Struct_Create();
    for (const FontGlyph& glyph : font->AllGlyphs())
        glyphs->SetMember(String_FromCharacter(glyph.character), describe(*font, glyph));

    ZVObjectBase* info = Struct_Create();
    info->SetMember("ascenderOffset", font->ascenderOffset);
    info->SetMember("ascender", font->ascender);
    info->SetMember("size", font->size);
    info->SetMember("spriteIndex", font->spriteIndex);
    info->SetMember("texture", font->GetTexture().slot);
    info->SetMember("name", font->name);
    info->SetMember("bold", font->bold);
    info->SetMember("italic", font->italic);
    info->SetMember("glyphs", glyphs);
    result = info;
}

SKL_BUILTIN(font_enable_sdf, 2) {
    if (CFontSK* font = sdf_font(args, "SDF rendering can only be enabled")) font->EnableSdf(args.boolean(1));
}

SKL_BUILTIN(font_sdf_spread, 2) {
    CFontSK* font = sdf_font(args, "SDF spread value can only be changed");
    if (!font) return;
    const int spread = args.int32(1);
    if (spread >= kLeastSpread && spread <= kMostSpread) return font->SetSdfSpread(spread);
    g_DebugConsole.Output(
        "font_sdf_spread() - specified spread value %d out of range (must be between %d and %d)\n", spread,
        kLeastSpread, kMostSpread);
}

SKL_BUILTIN(font_get_sdf_enabled, 1) {
    if (const CFontSK* font = sdf_font(args)) result = font->sdfEnabled;
}

SKL_BUILTIN(font_get_sdf_spread, 1) {
    if (const CFontSK* font = sdf_font(args)) result = font->sdfSpread;
}

}  // namespace skl
