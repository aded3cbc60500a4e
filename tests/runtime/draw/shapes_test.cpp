#include "runtime/draw/shapes.h"

#include "runtime/draw/primitive.h"
#include "tests/runtime/draw/draw_test.h"

namespace skl::test {
namespace {

using Shapes = DrawTest<RecordingTest>;
using ShapePixels = DrawTest<PixelTest>;
using testing::Contains;
using testing::ElementsAre;
using P = Point;

TEST_F(Shapes, ARectangleOffsetsOnlyItsSecondCorner) {
    Draw_Rectangle(10, 10, 0, 0.5f, false);
    const std::vector<Point> points = positions(take_vertices());
    EXPECT_THAT(points,
                testing::Each(testing::AnyOf(P{1, 1.5f}, P{10.01f, 1.5f}, P{10.01f, 10.01f}, P{1, 10.01f})));
    EXPECT_THAT(points, Contains(P{10.01f, 10.01f}));

    Draw_LineWidth(0, 0, 10, 0, 4);
    EXPECT_THAT(positions(take_vertices<ColourVertex>()),
                testing::IsSupersetOf({P{1, 3}, P{11, 3}, P{11, -1}, P{1, -1}}));
    Draw_LineWidth(5, 5, 5, 5, 4);
    Draw_Arrow(5, 5, 5, 5, 4);
    EXPECT_THAT(take_draws(), testing::IsEmpty());
}

TEST_F(Shapes, CirclePrecisionIsAMultipleOfFour) {
    for (const auto& [wanted, segments] : {std::pair{3, 4}, {30, 28}, {100, 64}}) {
        call("draw_set_circle_precision", wanted);
        Draw_Circle(20, 20, 10, false);
        EXPECT_EQ(take_vertices<ColourVertex>().size(), 3u * segments);
    }
}

TEST_F(Shapes, ColoursTakeTheDrawAlphaAndCornersTheirMarks) {
    call("draw_set_alpha", 0.5);
    call("draw_line_color", 0, 0, 10, 0, 0xFF0000FF, 0x00FF00);
    const std::vector<ColourVertex> ends = take_vertices<ColourVertex>();
    EXPECT_THAT(positions(ends), ElementsAre(P{1, 1}, P{11, 1}));
    EXPECT_EQ(ends.at(0).colour, 0x7F0000FFu);

    call("shader_enable_corner_id", true);
    EXPECT_THAT(Draw_QuadColours(kColourWhite, 1),
                ElementsAre(0xFFFEFFFE, 0xFFFEFFFF, 0xFFFFFFFE, 0xFFFFFFFF));
}

TEST_F(Shapes, APrimitiveKeepsItsVerticesUpToTheLimit) {
    Draw_PrimitiveBegin(static_cast<int>(Primitive::TriangleList));
    Draw_Vertex(0, 0);
    Draw_Vertex(1, 0);
    Draw_PrimitiveEnd();
    EXPECT_THAT(take_draws(), testing::IsEmpty());

    Draw_PrimitiveBegin(static_cast<int>(Primitive::PointList));
    for (int i = 0; i < 1002; ++i) Draw_Vertex(1, 2);
    Draw_PrimitiveEnd();
    Draw_PrimitiveEnd();
    EXPECT_EQ(take_vertices().size(), 2002u);
}

TEST_F(Shapes, APrimitiveFollowsOnlyLiveTextures) {
    const int sprite = add_sprite(4, {kOpaqueRed});
    const RValue texture = call("sprite_get_texture", sprite, 0);
    EXPECT_EQ(call("texture_get_uvs", texture), array_of(0, 0, 1, 1, 0, 0, 1, 1));
    call("draw_primitive_begin_texture", 4, texture);
    Sprite_Delete(sprite);
    for (const RValue& bad : {texture, RValue(500), RValue(1e9)}) {
        EXPECT_EQ(error_of([&] { call("draw_primitive_begin_texture", 4, bad); }),
                  "Illegal texture supplied.");
    }
}

TEST_F(ShapePixels, CoverThePixelsOfTheirCoordinates) {
    Draw_Point(5, 5);
    Draw_Rectangle(10, 10, 12, 12, false);
    Draw_Rectangle(20, 20, 30, 30, true);
    Draw_CircleColour(50, 50, 8, 0x0000FF, 0x0000FF, false);
    Draw_RoundRect(0, 40, 20, 60, 16, 16, false);
    for (const auto& [x, y] :
         {std::pair{5, 5}, {10, 10}, {12, 12}, {31, 25}, {25, 31}, {31, 31}, {10, 50}, {10, 42}}) {
        EXPECT_EQ(pixel(x, y), kOpaqueWhite) << x << ',' << y;
    }
    for (const auto& [x, y] :
         {std::pair{6, 6}, {4, 4}, {9, 10}, {13, 12}, {25, 25}, {32, 25}, {44, 44}, {1, 41}}) {
        EXPECT_EQ(pixel(x, y), kOpaqueBlack) << x << ',' << y;
    }
    EXPECT_EQ(pixel(56, 50), kOpaqueRed);
}

TEST_F(ShapePixels, AHealthbarGrowsFromItsAnchor) {
    call("draw_healthbar", 0, 0, 40, 10, 25, 0xFF0000, 0x0000FF, 0x00FF00, 1, true, false);
    EXPECT_EQ(pixel(5, 5), kOpaqueBlue);
    EXPECT_THAT(pixel(35, 5), IsColour(0xFF0040C0));
}

TEST_F(ShapePixels, SpritesAreDrawnByFrameAndPart) {
    const int sprite = add_sprite(8, {kOpaqueRed, kOpaqueGreen});
    call("draw_sprite", sprite, 1, 0, 0);
    call("draw_sprite_part_ext", sprite, 0, 0, 0, 2, 2, 20, 0, 2, 2, kColourWhite, 1);
    call("draw_sprite_stretched", sprite, 3, 0, 20, 30, 4);
    EXPECT_EQ(pixel(7, 7), kOpaqueGreen);
    EXPECT_EQ(pixel(23, 3), kOpaqueRed);
    EXPECT_EQ(pixel(24, 3), kOpaqueBlack);
    EXPECT_EQ(pixel(29, 23), kOpaqueGreen);

    Sprite_Get(sprite)->type = SpriteKind::Skeleton;
    expect_errors({{"draw_sprite", {99, 0, 0, 0}, "Trying to draw non-existing sprite."},
                   {"draw_sprite_stretched",
                    {sprite, 0, 0, 0, 1, 1},
                    "draw_sprite_stretched: not supported for skeleton based sprites"}});
}

}  // namespace
}  // namespace skl::test
