#include "runtime/draw/shapes.h"

#include <set>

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

// Every vertex once, as "x,y:colour" with the colour's lowest digits, so that the way a shape is cut into
// triangles does not matter.
std::set<std::string> drawn() {
    std::set<std::string> all;
    const auto add = [&](const auto& vertices) {
        for (const auto& vertex : vertices)
            all.insert(format("%g,%g:%x", std::round(vertex.x * 100) / 100, std::round(vertex.y * 100) / 100,
                              vertex.colour & kColourMask));
    };
    for (const RecordedDraw& draw : RecordingTest::take_draws()) {
        if (draw.stride == TexturedVertex::kFormat) {
            add(draw.vertices<TexturedVertex>());
        } else {
            add(draw.vertices<ColourVertex>());
        }
    }
    return all;
}

TEST_F(Shapes, ScriptsDrawThemWhereAndInTheColoursTheySay) {
    call("draw_set_colour", 9);
    call("draw_set_circle_precision", 4);
    const RValue path = call("path_add");
    call("path_set_closed", path, false);
    call("path_add_point", path, 1, 2, 100);
    call("path_add_point", path, 9, 2, 100);
    const RValue grid = call("mp_grid_create", 0, 0, 1, 2, 10, 20);
    call("mp_grid_add_cell", grid, 0, 1);

    const struct {
        const char* name;
        std::vector<RValue> arguments;
        std::set<std::string> vertices;
    } cases[] = {
        {"draw_point", {5, 6}, {"6,7:9"}},
        {"draw_point_colour", {5, 6, 1}, {"6,7:1"}},
        {"draw_line", {0, 1, 2, 3}, {"1,2:9", "3,4:9"}},
        {"draw_line_colour", {0, 1, 2, 3, 1, 2}, {"1,2:1", "3,4:2"}},
        {"draw_line_width", {0, 0, 10, 0, 4}, {"1,3:9", "11,3:9", "11,-1:9", "1,-1:9"}},
        {"draw_line_width_colour", {0, 0, 10, 0, 4, 1, 2}, {"1,3:1", "11,3:2", "11,-1:2", "1,-1:1"}},
        {"draw_rectangle", {0, 1, 2.5, 3.5, false}, {"0,1:9", "3.5,1:9", "3.5,4.5:9", "0,4.5:9"}},
        {"draw_rectangle_color",
         {0, 1, 2.5, 3.5, 1, 2, 3, 4, false},
         {"0,1:1", "3.5,1:2", "3.5,4.5:3", "0,4.5:4"}},
        {"draw_triangle", {0, 0, 10, 0, 0, 20, 0}, {"1,1:9", "11,1:9", "1,21:9"}},
        {"draw_triangle_colour", {0, 0, 10, 0, 0, 20, 1, 2, 3, false}, {"1,1:1", "11,1:2", "1,21:3"}},
        {"draw_circle", {10, 20, 5, false}, {"11,21:9", "16,21:9", "11,26:9", "6,21:9", "11,16:9"}},
        {"draw_circle_colour",
         {10, 20, 5, 1, 2, false},
         {"11,21:1", "16,21:2", "11,26:2", "6,21:2", "11,16:2"}},
        {"draw_ellipse", {0, 0, 10, 20, false}, {"6,11:9", "11,11:9", "6,21:9", "1,11:9", "6,1:9"}},
        {"draw_ellipse_colour",
         {0, 0, 10, 20, 1, 2, false},
         {"6,11:1", "11,11:2", "6,21:2", "1,11:2", "6,1:2"}},
        {"draw_roundrect",
         {0, 0, 30.5, 20.5, false},
         {"16.25,11.25:9", "31.5,16.5:9", "26.5,21.5:9", "6,21.5:9", "1,16.5:9", "1,6:9", "6,1:9", "26.5,1:9",
          "31.5,6:9"}},
        {"draw_roundrect_colour",
         {0, 0, 30.5, 20.5, 1, 2, false},
         {"16.25,11.25:1", "31.5,16.5:2", "26.5,21.5:2", "6,21.5:2", "1,16.5:2", "1,6:2", "6,1:2", "26.5,1:2",
          "31.5,6:2"}},
        {"draw_roundrect_ext",
         {0, 0, 30.5, 20.5, 10, 4, 0},
         {"16.25,11.25:9", "31.5,19.5:9", "26.5,21.5:9", "6,21.5:9", "1,19.5:9", "1,3:9", "6,1:9", "26.5,1:9",
          "31.5,3:9"}},
        {"draw_roundrect_color_ext",
         {0, 0, 30.5, 20.5, 10, 4, 1, 2, false},
         {"16.25,11.25:1", "31.5,19.5:2", "26.5,21.5:2", "6,21.5:2", "1,19.5:2", "1,3:2", "6,1:2", "26.5,1:2",
          "31.5,3:2"}},
        {"draw_arrow", {0, 0, 10, 0, 3}, {"1,1:9", "11,1:9", "8,2:9", "8,0:9"}},
        {"draw_button",
         {0, 0, 20.5, 10.5, true},
         {"1,1:ffffff", "21.5,1:ffffff", "1,11.5:ffffff", "1,11.5:808080", "21.5,1:808080",
          "21.5,11.5:808080", "2,2:9", "19.5,2:9", "19.5,9.5:9", "2,9.5:9"}},
        {"draw_path", {path, 5, 6, false}, {"5,6:9", "9,6:9"}},
        {"draw_path", {path, 5, 6, true}, {"1,2:9", "5,2:9"}},
        {"mp_grid_draw",
         {grid},
         {"0,0:8000", "11.01,0:8000", "11.01,21.01:8000", "0,21.01:8000", "0,20:ff", "11.01,20:ff",
          "11.01,41.01:ff", "0,41.01:ff"}},
    };
    for (const auto& [name, arguments, vertices] : cases) {
        call_on(&GlobalObject(), name, arguments);
        EXPECT_EQ(drawn(), vertices) << name;
    }
    call("path_delete", path);
    call("mp_grid_destroy", grid);
}

TEST_F(Shapes, ScriptsBuildPrimitivesVertexByVertex) {
    call("draw_set_colour", 9);
    call("draw_primitive_begin", 1);
    call("draw_vertex", 1, 2);
    call("draw_vertex_colour", 3, 4, 5, 0.5);
    call("draw_vertex_texture", 6, 7, 0.25, 0.75);
    call("draw_vertex_texture_colour", 8, 9, 0.5, 1, 10, 0);
    call("draw_primitive_end");
    std::vector<RValue> vertices;
    for (const TexturedVertex& vertex : take_vertices())
        vertices.push_back(array_of(vertex.x, vertex.y, vertex.u, vertex.v, vertex.colour));
    EXPECT_THAT(vertices, ElementsAre(array_of(1, 2, 0, 0, 0xFF000009), array_of(3, 4, 0, 0, 0x7F000005),
                                      array_of(6, 7, 0.25, 0.75, 0xFF000009), array_of(8, 9, 0.5, 1, 10)));
}

TEST_F(Shapes, TheDrawingStateReadsBack) {
    expect_results({
        {"draw_set_color", {0xFF123456}, kUndefined},
        {"draw_get_colour", {}, 0x123456},
        {"draw_set_alpha", {0}, kUndefined},
        {"draw_get_alpha", {}, 0},
        {"draw_get_color", {}, 0x123456},
        {"draw_set_circle_precision", {30}, kUndefined},
        {"draw_get_circle_precision", {}, 28},
        {"draw_set_swf_aa_level", {0.25}, kUndefined},
        {"draw_get_swf_aa_level", {}, 0.25},
        {"draw_set_swf_aa_level", {1.5}, kUndefined},
        {"draw_get_swf_aa_level", {}, 1},
        {"draw_enable_skeleton_blendmodes", {true}, -1},
        {"draw_get_enable_skeleton_blendmodes", {}, 1},
        {"draw_enable_skeleton_blendmodes", {false}, -1},
        {"draw_get_enable_skeleton_blendmodes", {}, 0},
        {"draw_set_halign", {2}, kUndefined},
        {"draw_set_valign", {1}, kUndefined},
        {"draw_get_halign", {}, 2},
        {"draw_get_valign", {}, 1},
    });
}

// The same arguments draw the same part of a sprite and of a surface.
TEST_F(Shapes, SpritesAndSurfacesAreCutAndPlacedAlike) {
    using Colours = std::array<uint32_t, 4>;  // clockwise from the top left
    constexpr Colours kPlain{kOpaqueWhite, kOpaqueWhite, kOpaqueWhite, kOpaqueWhite};
    constexpr Colours kTinted{0x33000005, 0x33000005, 0x33000005, 0x33000005};
    constexpr Colours kMixed{0x33000001, 0x33000002, 0x33000003, 0x33000004};
    const RValue surface = call("surface_create", 8, 8);
    const int sprite = add_sprite(8, {kOpaqueWhite});
    const struct {
        const char* form;
        std::vector<RValue> arguments;
        RectF area, cut;  // in pixels of the screen and of the image
        Colours colours;
    } cases[] = {
        {"", {10, 20}, {10, 20, 18, 28}, {0, 0, 8, 8}, kPlain},
        {"_ext", {10, 20, 2, 3, 0, 5, 0.2}, {10, 20, 26, 44}, {0, 0, 8, 8}, kTinted},
        {"_part", {1, 2, 3, 4, 10, 20}, {10, 20, 13, 24}, {1, 2, 4, 6}, kPlain},
        {"_part_ext", {1, 2, 3, 4, 10, 20, 2, 3, 5, 0.2}, {10, 20, 16, 32}, {1, 2, 4, 6}, kTinted},
        {"_stretched", {10, 20, 30, 40}, {10, 20, 40, 60}, {0, 0, 8, 8}, kPlain},
        {"_stretched_ext", {10, 20, 30, 40, 5, 0.2}, {10, 20, 40, 60}, {0, 0, 8, 8}, kTinted},
        {"_general", {1, 2, 3, 4, 10, 20, 2, 3, 0, 1, 2, 3, 4, 0.2}, {10, 20, 16, 32}, {1, 2, 4, 6}, kMixed},
    };
    const auto corner = [](float x, float y, float u, float v, uint32_t colour) {
        return format("%g,%g from %g,%g:%x", x, y, u, v, colour);
    };
    const std::pair<std::string, std::vector<RValue>> kinds[] = {{"draw_sprite", {sprite, 0}},
                                                                 {"draw_surface", {surface}}};
    for (const auto& [kind, first] : kinds) {
        for (const auto& [form, arguments, area, cut, colours] : cases) {
            std::vector<RValue> complete = first;
            complete.insert(complete.end(), arguments.begin(), arguments.end());
            call_on(&GlobalObject(), kind + form, complete);
            std::set<std::string> corners;
            for (const TexturedVertex& vertex : take_vertices())
                corners.insert(corner(vertex.x, vertex.y, vertex.u * 8, vertex.v * 8, vertex.colour));
            EXPECT_THAT(corners, testing::UnorderedElementsAre(
                                     corner(area.left, area.top, cut.left, cut.top, colours[0]),
                                     corner(area.right, area.top, cut.right, cut.top, colours[1]),
                                     corner(area.right, area.bottom, cut.right, cut.bottom, colours[2]),
                                     corner(area.left, area.bottom, cut.left, cut.bottom, colours[3])))
                << kind << form;
        }
    }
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

TEST_F(Shapes, VerticesThatCompleteNoPrimitiveAreLeftOut) {
    const auto drawn = [](Primitive primitive, int count) {
        Draw_PrimitiveBegin(static_cast<int>(primitive));
        for (int i = 0; i < count; ++i) Draw_Vertex(0, 0);
        Draw_PrimitiveEnd();
        return take_vertices().size();
    };
    for (const auto& [primitive, of_two, of_five] : {std::tuple{Primitive::PointList, 2u, 5u},
                                                     {Primitive::LineList, 2u, 4u},
                                                     {Primitive::LineStrip, 2u, 5u},
                                                     {Primitive::TriangleList, 0u, 3u},
                                                     {Primitive::TriangleStrip, 0u, 5u},
                                                     {Primitive{7}, 0u, 0u}}) {
        EXPECT_EQ(drawn(primitive, 2), of_two) << static_cast<int>(primitive);
        EXPECT_EQ(drawn(primitive, 5), of_five) << static_cast<int>(primitive);
    }
}

TEST_F(Shapes, APrimitiveKeepsItsVerticesUpToTheLimit) {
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

TEST_F(ShapePixels, ScriptsReadThem) {
    Draw_Point(5, 6);
    call("draw_point_color", 7, 6, 0x0000FF);
    expect_results({{"draw_getpixel", {5, 6}, 0xFFFFFF},
                    {"draw_getpixel", {7, 6}, 0x0000FF},
                    {"draw_getpixel_ext", {7, 6}, 0xFF0000FF},
                    {"draw_clear_alpha", {0x00FF00, 0.5}, kUndefined},
                    {"draw_getpixel", {7, 6}, 0x00FF00}});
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
