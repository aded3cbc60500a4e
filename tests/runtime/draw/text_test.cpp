#include "runtime/draw/text.h"

#include "runtime/base/utf8.h"
#include "runtime/draw/font_table.h"
#include "runtime/draw/fonts/font.h"
#include "runtime/draw/line_breaking.h"
#include "runtime/draw/text_track.h"
#include "runtime/graphics/present.h"
#include "tests/runtime/draw/draw_test.h"
#include "tests/support/engine_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using P = Point;

// Font 1 of the data file has the glyphs ' ', 'a' and 'b', each 10 wide and 20 high; "ab" is kerned by -3.
class Text : public EngineTest {
protected:
    Text() {
        draws_kept = 100;
        const int page =
            game.textures.add_page({.data = PNG_Encode(TBitmap(64, 64)), .width = 64, .height = 64});
        const int entry = game.textures.add_entry({.page = page, .x = 16, .y = 8, .width = 40, .height = 40});
        game.fonts = {{},
                      {.name = "blocks", .family = "Blocks", .size = 9, .italic = true, .page_entry = entry}};
        game.fonts[1].glyphs = {{.character = ' ', .shift = 10},
                                {'a', 1, 1, 8, 20, 10, 1},
                                {'b', 11, 1, 8, 20, 10, 1, {{'a', -3}}}};
    }

    void SetUp() override {
        load();
        Start_Frame();
        Text_SetFont(1);
    }

    // The first vertex of every quad.
    std::vector<Point> take_corners() {
        std::vector<Point> corners;
        const std::vector<TexturedVertex> vertices = RecordingTest::take_vertices();
        for (size_t i = 0; i < vertices.size(); i += 6) corners.push_back({vertices[i].x, vertices[i].y});
        return corners;
    }

    // The lines, each with a bar behind it.
    static std::string split(std::string_view text, int width) {
        std::string joined;
        for (const std::u32string& line : Text_SplitLines(text, width, Text_SelectActiveFont()))
            joined += utf8_encode(line) + '|';
        return joined;
    }
};

TEST_F(Text, ReadsFontsOfBothVersions) {
    for (const int version : {16, 17}) {
        shut_down();
        game.header.format_version = version;
        game.fonts[1].sdf_spread = 4;
        load();
        expect_results({{"font_exists", {0}, 0},
                        {"font_get_name", {1}, "blocks"},
                        {"font_get_fontname", {1}, "Blocks"},
                        {"font_get_bold", {1}, 0},
                        {"font_get_italic", {1}, 1},
                        {"font_get_first", {1}, int{' '}},
                        {"font_get_last", {1}, int{'b'}},
                        {"font_get_sdf_spread", {1}, version == 17 ? 4 : 8},
                        {"font_get_size", {1}, 9},
                        {"font_get_sdf_enabled", {1}, version == 17},
                        {"font_get_uvs", {1}, array_of(0.25, 0.125, 0.875, 0.75)}});
        ZVObjectBase& b =
            *call("font_get_info", 1).object()->GetMember("glyphs").object()->GetMember("b").object();
        EXPECT_EQ(b.GetMember("x"), RValue(27));
        EXPECT_EQ(b.GetMember("kerning"), array_of(int{'a'}, -3));
        ZVObjectBase& cached = *call("font_cache_glyph", 1, int{'b'}).object();
        EXPECT_EQ(array_of(cached.GetMember("x"), cached.GetMember("y")), array_of(27, 9));
        EXPECT_EQ(call("texture_get_uvs", call("font_get_texture", 1)).array()->items[0], 0.25);
    }
}

TEST_F(Text, ACorruptChunkIsRefusedAndChangesNothing) {
    ByteWriter out;
    for (const uint32_t word : {1u, 8u, 0u, 0u, 0u}) out.u32(word);
    EXPECT_THROW(Font_LoadChunk({DataReader(out.data()), out.size()}), ReadError);
    EXPECT_EQ(Font_FindByName("blocks"), 1);
}

TEST_F(Text, BreaksLines) {
    const std::tuple<const char*, int, const char*> cases[] = {
        {"", -1, ""},
        {"a\r\nb\n\ra\n", -1, "a|b|a|"},
        {"a\n\nb", -1, "a||b|"},
        {"\r\nb", -1, "|b|"},
        {"a\r\n\nb", -1, "a||b|"},
        {"a\r\nb", 50, "a|b|"},
        {"aa bb aa", 55, "aa bb|aa|"},
        {"aa  bbb", 55, "aa|bbb|"},
        {"aaaaaa b", 30, "aaaaaa|b|"},
        {"  aa bb", 50, "  aa bb|"},
        {"aaaa\r\nb", 20, "aaaa|b|"},
        {"aa \nb", 20, "aa|b|"},
        {"aa  \r\n\nb", 20, "aa||b|"},
        {"aa  ", 20, "aa|"},
    };
    for (const auto& [text, width, lines] : cases) EXPECT_EQ(split(text, width), lines) << text;

    take_console();
    EXPECT_EQ(split("ab", 9), "");
    EXPECT_EQ(take_console(), "string \"ab\" with width 9 - unable to fit\ncallstack - \n");
}

TEST_F(Text, MeasuresWithoutKerning) {
    expect_results({{"draw_get_font", {}, 1},
                    {"string_width", {"ab\nabéb"}, 30},
                    {"string_height", {"a\nb"}, 40},
                    {"string_height", {""}, 0},
                    {"string_height_ext", {"aa bb", 5, 30}, 25},
                    {"string_width_ext", {"aa bb", 5, 30}, 20}});
}

TEST_F(Text, PlacesQuadsByKerningAndAlignment) {
    Text_Draw(100, 100, "a");
    const std::vector<TexturedVertex> quad = RecordingTest::take_vertices();
    EXPECT_THAT(positions(quad),
                ElementsAre(P{100, 99}, P{110, 99}, P{110, 121}, P{110, 121}, P{100, 121}, P{100, 99}));
    EXPECT_EQ(quad.at(0).u * 64, 16);
    EXPECT_EQ(quad.at(2).v * 64, 30);

    Text_Draw(0, 1, "abaéb");
    EXPECT_THAT(take_corners(), ElementsAre(P{0, 0}, P{7, 0}, P{17, 0}, P{27, 0}));

    Text_SetHAlign(kAlignRight);
    Text_SetVAlign(kAlignMiddle);
    call("draw_text_ext", 100, 101, "aa\na", 10, -1);
    EXPECT_THAT(take_corners(), ElementsAre(P{80, 85}, P{90, 85}, P{90, 95}));
}

TEST_F(Text, EveryFormOfTextTakesItsOwnArguments) {
    // The two lines' corners, and the colours of the first letter's, clockwise from the top left.
    using Colours = std::array<uint32_t, 4>;
    constexpr Colours kPlain{kOpaqueWhite, kOpaqueWhite, kOpaqueWhite, kOpaqueWhite};
    constexpr Colours kMixed{0x33000001, 0x33000002, 0x33000003, 0x33000004};
    const struct {
        const char* name;
        std::vector<RValue> arguments;
        P first, second;
        Colours colours;
    } cases[] = {
        {"draw_text", {100, 200, "a\na"}, {100, 199}, {100, 219}, kPlain},
        {"draw_text_ext", {100, 200, "a a", 10, 15}, {100, 199}, {100, 209}, kPlain},
        {"draw_text_colour", {100, 200, "a\na", 1, 2, 3, 4, 0.2}, {100, 199}, {100, 219}, kMixed},
        {"draw_text_ext_colour", {100, 200, "a a", 10, 15, 1, 2, 3, 4, 0.2}, {100, 199}, {100, 209}, kMixed},
        {"draw_text_transformed", {100, 200, "a\na", 2, 3, 0}, {100, 197}, {100, 257}, kPlain},
        {"draw_text_ext_transformed", {100, 200, "a a", 10, 15, 2, 3, 0}, {100, 197}, {100, 227}, kPlain},
        {"draw_text_transformed_colour",
         {100, 200, "a\na", 2, 3, 0, 1, 2, 3, 4, 0.2},
         {100, 197},
         {100, 257},
         kMixed},
        {"draw_text_ext_transformed_colour",
         {100, 200, "a a", 10, 15, 2, 3, 0, 1, 2, 3, 4, 0.2},
         {100, 197},
         {100, 227},
         kMixed},
    };
    for (const auto& [name, arguments, first, second, colours] : cases) {
        SCOPED_TRACE(name);
        call_on(&GlobalObject(), name, arguments);
        const std::vector<TexturedVertex> letters = RecordingTest::take_vertices();
        ASSERT_EQ(letters.size(), 12u);
        EXPECT_EQ((P{letters[0].x, letters[0].y}), first);
        EXPECT_EQ((P{letters[6].x, letters[6].y}), second);
        EXPECT_EQ((Colours{letters[0].colour, letters[1].colour, letters[2].colour, letters[4].colour}),
                  colours);
    }
}

TEST_F(Text, TheHighScoresStandInEvenRows) {
    call("highscore_clear");
    for (int place = 1; place <= 10; ++place) call("highscore_add", "a", place);
    call("draw_highscore", 10, 20, 200, 115);
    std::vector<Point> rows;
    for (int row = 0; row < 10; ++row) rows.push_back({10, 19.0f + 9 * row});
    EXPECT_THAT(take_corners(), testing::ElementsAreArray(rows));
    call("highscore_clear");
}

TEST_F(Text, TurnsScalesAndShades) {
    call("draw_text_transformed", 100, 100, "aa\na", 2, 3, 90);
    const std::vector<Point> corners = take_corners();
    const Point expected[] = {{97, 100}, {97, 80}, {157, 100}};
    ASSERT_EQ(corners.size(), std::size(expected));
    for (size_t i = 0; i < corners.size(); ++i)
        EXPECT_LT(std::hypot(corners[i].x - expected[i].x, corners[i].y - expected[i].y), 0.001);

    call("draw_text_transformed_color", 0, 0, "aa", 1, 1, 0, 0x000000, 0x0000FF, 0, 0, 1);
    const std::vector<TexturedVertex> shaded = RecordingTest::take_vertices();
    EXPECT_EQ(shaded.at(1).colour, 0xFF000080);
    EXPECT_EQ(shaded.at(7).colour, 0xFF0000FF);
}

TEST_F(Text, ASpriteFontKeepsItsOriginHoweverItIsDrawn) {
    const int sprite = add_sprite(6, {kOpaqueRed});
    Sprite_Get(sprite)->SetOffset(2, 3);
    call("draw_set_font", call("font_add_sprite", sprite, 65, false, 0));
    call("draw_text_transformed", 100, 100, "A", 2, 3, 0);
    call("draw_text_transformed", 100, 100, "A", 2, 3, 360);
    call("draw_text_transformed_colour", 100, 100, "A", 2, 3, 0, 0, 0, 0, 0, 1);
    const std::vector<Point> corners = take_corners();
    ASSERT_EQ(corners.size(), 3u);
    for (const Point corner : corners) EXPECT_LT(std::hypot(corner.x - 96, corner.y - 91), 0.001) << corner.y;
}

TEST_F(Text, JustifiesAllButTheLastLineOfATrack) {
    const TrackStyle style{.box_width = 56,
                           .box_height = 100,
                           .halign = kAlignJustify,
                           .valign = kAlignBottom,
                           .wrap = true,
                           .paragraph_spacing = 5};
    const TrackLayout layout = Text_LayoutTrack("aa  bb a b\r\nb", style);
    ASSERT_EQ(layout.lines.size(), 3u);
    EXPECT_EQ(layout.lines[0].text, U"aa bb");
    EXPECT_EQ(layout.height, 65);
    Text_DrawTrackLines(0, -54, layout, 0);
    EXPECT_THAT(take_corners(),
                ElementsAre(P{0, 0}, P{10, 0}, P{36, 0}, P{46, 0}, P{0, 20}, P{20, 20}, P{0, 45}));
}

TEST_F(Text, ADistanceFieldIsDrawnWithItsShaderAndLinearFiltering) {
    shut_down();
    game.fonts[1].sdf_spread = 4;
    game.shaders = {{.name = "__zv_sdf_shader",
                     .pixel = "#version 330 core\nuniform sampler2D sk_BaseTexture;\nout vec4 result;\nvoid "
                              "main() { result = vec4(1); }\n"}};
    SetUp();
    Text_Draw(0, 0, "a");
    Text_SetFont(kDefaultFont);
    Text_Draw(0, 0, "a");
    const std::vector<RecordedDraw> draws = RecordingTest::take_draws();
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(positions(draws[0].vertices<TexturedVertex>()).front(), (P{-4, -5}));
    EXPECT_NE(draws[0].program, draws[1].program);
    EXPECT_FALSE(draws[0].samplers[0] == draws[1].samplers[0]);
}

TEST_F(Text, DeletedIndicesAreNotGivenOutAgain) {
    const int sprite = add_sprite(6, {kOpaqueRed, kOpaqueGreen});
    expect_results({
        {"font_delete", {1}, 1},
        {"font_delete", {1}, 0},
        {"font_add_sprite", {99, 65, false, 0}, -1},
        {"font_add_sprite_ext", {sprite, "bac", false, 2}, 2},
        {"font_get_name", {2}, "__newfont2"},
        {"font_replace_sprite", {1, sprite, 65, false, 1}, 1},
        {"font_get_name", {1}, "<undefined>"},
        {"string_width", {"A BC"}, 21},
        {"font_replace_sprite_ext", {1, sprite, "yx", false, 5}, 1},
        {"string_width", {"x"}, 11},
    });
}

}  // namespace
}  // namespace skl::test
