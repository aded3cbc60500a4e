#include "runtime/draw/font_table.h"
#include "runtime/draw/fonts/font.h"
#include "runtime/draw/shapes.h"
#include "runtime/draw/text.h"
#include "runtime/platform/fonts.h"
#include "runtime/storage/files/areas.h"
#include "tests/runtime/draw/draw_test.h"

namespace skl::test {
namespace {

class TrueType : public DrawTest<PixelTest> {
protected:
    static int use_font(const char* file, float size) {
        const int font = Font_AddTrueType(file, size, false, false, 0, 0);
        EXPECT_GE(font, 0);
        Text_SetFont(font);
        return font;
    }

    // Only the colours: blending leaves its own alpha.
    static TBitmap render(std::string_view text) {
        Draw_Clear(kOpaqueBlack);
        Text_Draw(2, 2, text);
        return ink_of(screen());
    }

    static TBitmap ink_of(TBitmap image) {
        for (uint32_t& pixel : image.pixels) pixel = Pixel_WithAlpha(0, Colour_GetRed(pixel));
        return image;
    }
};

TEST_F(TrueType, DrawsLatinAndChineseInsideTheirMeasure) {
    const std::pair<const char*, const char*> cases[] = {
        {kLatinFont, "Hog"}, {kChineseFont, "中文字"}, {nullptr, "Hog"}};
    for (const auto& [file, text] : cases) {
        file ? void(use_font(file, 12)) : Text_SetFont(kDefaultFont);
        const std::optional<RectF> ink = render(text).SolidBounds();
        ASSERT_TRUE(ink) << text;
        EXPECT_NEAR(ink->left, 2, 2) << text;
        EXPECT_NEAR(ink->right, Text_Width(text), 3) << text;
        EXPECT_GT(ink->bottom - ink->top, 9) << text;
        EXPECT_LE(ink->bottom, 2 + Text_Height(text)) << text;
    }
}

TEST_F(TrueType, DrawsTheShapeOfTheCharacter) {
    use_font(kChineseFont, 24);
    const RectF stroke = render("一").SolidBounds().value();
    EXPECT_GT(stroke.right - stroke.left, 6 * (stroke.bottom - stroke.top));

    const TBitmap box = render("口");
    const RectF edges = box.SolidBounds(128).value();
    const int middle_y = to_int((edges.top + edges.bottom) / 2);
    EXPECT_GT(Pixel_Alpha(box.at(to_int(edges.left), middle_y)), 128);
    EXPECT_EQ(Pixel_Alpha(box.at(to_int((edges.left + edges.right) / 2), middle_y)), 0);
}

TEST_F(TrueType, ACacheWithTooFewCellsGivesTheSamePicture) {
    constexpr char kText[] = ".abcdefg\nhijkMWQ\n0123456\na.a";
    use_font(kLatinFont, 8);
    const TBitmap roomy = render(kText);
    Font_Settings().texture_page_size = 32;
    use_font(kLatinFont, 8);
    EXPECT_EQ(render(kText).pixels, roomy.pixels);

    Draw_Clear(kOpaqueBlack);
    Text_DrawTransformedColour(2, 2, kText, -1, -1, 1, 1, 0,
                               {kColourWhite, kColourWhite, kColourWhite, kColourWhite}, 1);
    EXPECT_EQ(ink_of(screen()).pixels, roomy.pixels);
}

TEST_F(TrueType, AGlyphLargerThanTheCacheIsCutOff) {
    Font_Settings().texture_page_size = 32;
    use_font(kLatinFont, 40);
    EXPECT_LT(render("W").SolidBounds().value().right, 36);
}

TEST_F(TrueType, SmoothingHoldsForTheFontsAddedAfterIt) {
    const auto has_soft_edges = [] {
        use_font(kLatinFont, 24);
        return std::ranges::any_of(render("O").pixels, [](uint32_t pixel) {
            return Pixel_Alpha(pixel) > 0 && Pixel_Alpha(pixel) < 255;
        });
    };
    EXPECT_TRUE(has_soft_edges());
    call("font_add_enable_aa", false);
    EXPECT_FALSE(has_soft_edges());
}

TEST_F(TrueType, KernsOnlyTheNamedRange) {
    const auto kerning = [](int last) {
        CFontSK& font = *Font_Get(Font_AddTrueType(kLatinFont, 30, false, false, 32, last));
        return CFontSK::FindKerning('A', *font.FindGlyph('V'));
    };
    EXPECT_LT(kerning(9999), 0);
    EXPECT_EQ(kerning('A'), 0);
}

TEST_F(TrueType, ADistanceFieldIsWiderByItsSpread) {
    const int font = use_font(kLatinFont, 12);
    const int plain = Font_Get(font)->FindGlyph('H')->w;
    call("font_enable_sdf", font, true);
    call("font_sdf_spread", font, 4);
    call("font_sdf_spread", font, 33);
    EXPECT_THAT(take_console(),
                testing::HasSubstr("spread value 33 out of range (must be between 2 and 32)"));
    EXPECT_EQ(Font_Get(font)->FindGlyph('H')->w, plain + 8);
}

TEST_F(TrueType, MissingAndCorruptFilesGiveNoFont) {
    folder.write("broken.ttf",
                 as_text(LoadSave_ReadWholeFile(Font_FindSystemFile(kLatinFont)).value()).substr(0, 300));
    EXPECT_EQ(call("font_add", "broken.ttf", 8, false, false, 0, 0), RValue(-1));
    EXPECT_THAT(take_console(), testing::HasSubstr("Unable to open font file broken.ttf"));
    EXPECT_EQ(call("font_add", "../dejavu/DejaVuSans.ttf", 8, false, false, 0, 0), RValue(-1));
    EXPECT_THAT(take_console(), testing::HasSubstr("FreeType :: unable to find font file"));
    EXPECT_EQ(Font_Count(), 0);
}

TEST_F(TrueType, ASpriteFontDrawsFrames) {
    Text_SetFont(Font_AddSpriteExt(add_sprite(6, {kOpaqueRed, kOpaqueGreen}), "ba", false, 2));
    Text_Draw(0, 0, "a b");
    EXPECT_EQ(pixel(3, 3), kOpaqueGreen);
    EXPECT_EQ(pixel(11, 3), kOpaqueBlack);
    EXPECT_EQ(pixel(19, 3), kOpaqueRed);
}

TEST_F(TrueType, AProportionalSpriteFontIsAsWideAsItsFramesAreDrawn) {
    const int sprite = add_sprite(6, {kOpaqueRed});
    Sprite_Get(sprite)->frames[0]->source_width = 3;
    Text_SetFont(Font_AddSpriteExt(sprite, "a", true, 2));
    EXPECT_EQ(Text_Width("a"), 8);
}

TEST_F(TrueType, ASpriteWithEndlessFramesGivesNoMoreGlyphsThanThereAreCodes) {
    const int sprite = add_sprite(6, {kOpaqueRed});
    Sprite_Get(sprite)->type = SpriteKind::Skeleton;
    Sprite_Get(sprite)->num_subimages = INT32_MAX;
    EXPECT_EQ(call("font_get_last", Font_AddSprite(sprite, 0, false, 0)), RValue(0x10000));
}

}  // namespace
}  // namespace skl::test
