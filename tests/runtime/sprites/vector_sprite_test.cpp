#include <cstdio>

// Needs <cstdio> first.
#include <jpeglib.h>

#include "runtime/sprites/artwork_settings.h"
#include "runtime/sprites/vector/images.h"
#include "runtime/sprites/vector/vector_artwork.h"
#include "runtime/storage/compression.h"
#include "tests/support/graphics_test.h"
#include "tests/support/sample_game.h"
#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

using Art = pack::VectorArt;
using testing::HasSubstr;

constexpr float kUnits = 20;  // to a pixel
constexpr int kRounding = 3;

// In pixels, with a fringe along its right edge.
Art::Mesh box(int style, float left, float top, float right, float bottom) {
    Art::Mesh mesh = {style,
                      {{left, top}, {right, top}, {right, bottom}, {left, bottom}},
                      {{0, 1, 2}, {2, 3, 0}},
                      {{1, 2}},
                      {{}, {1, 0}, {1, 0}}};
    for (Point& vertex : mesh.vertices) vertex = vertex * kUnits;
    return mesh;
}

Art::Shape filled(Art::Fill fill, Art::Mesh mesh = box(0, 0, 0, 16, 16)) {
    return {{{std::move(fill)}, {}, {{std::move(mesh)}}}};
}

// One frame of 16 x 16 pixels, which shows the last item.
Art showing(std::vector<std::variant<Art::Shape, Art::Bitmap>> items, uint32_t version = 7) {
    const int last = static_cast<int>(items.size()) - 1;
    return {.version = version, .items = std::move(items), .bounds = {0, 0, 320, 320}, .frames = {{{last}}}};
}

template <typename Graphics>
class VectorTest : public Graphics {
public:
    VectorTest() { data.load(); }
    ~VectorTest() override { g_ArtworkSettings = {}; }

    // Null when it is refused.
    CSprite* add(const Bytes& block, int origin = 0) {
        data.bundle.write("art.zvs", as_text(block));
        return Sprite_Get(call("sprite_add", "art.zvs", 1, false, false, origin, origin).number());
    }
    CSprite* add(const Art& art, int origin = 0) { return add(pack::vector_block(art), origin); }

    SpriteData data;
};
using VectorPixels = VectorTest<PixelTest>;
using VectorSprites = VectorTest<RecordingTest>;

TEST_F(VectorPixels, FillAndLineArePlacedTurnedAndColoured) {
    Art art =
        showing({Art::Shape{{{kOpaqueWhite}, {kOpaqueBlue}, {{box(0, 0, 0, 8, 4), box(0, 6, 0, 8, 4)}}}}});
    art.frames[0][0] = {
        .transform = {.tx = 2 * kUnits}, .multiplier = {256, 128, 256, 256}, .addend = {10, 0, 0, 0}};
    // The box covers x 28 to 36 and, pointing up, y 40 to 24.
    add(art, 2)->Draw({.x = 32, .y = 40, .xscale = 2, .yscale = 2, .angle = 90, .colour = 0xFFFF80});
    EXPECT_THAT(pixel(28, 39), IsColour(0xFFFE7F89));
    EXPECT_THAT(pixel(35, 24), IsColour(0xFFFE000A));
    for (const auto& [x, y] : {std::pair{27, 30}, {36, 30}, {30, 23}, {30, 40}})
        EXPECT_EQ(pixel(x, y), kOpaqueBlack);
}

TEST_F(VectorPixels, GradientsComeFromTheirRamps) {
    const Art::Transform to_square = {.a = 102.4f, .tx = -16384, .d = 102.4f, .ty = -16384};
    Art::Gradient gradient = {false, to_square, {{32, kOpaqueRed}, {224, kOpaqueBlue}}};
    add(showing({filled(gradient)}))->DrawSimple(0, 0, 0);
    gradient.radial = true;
    add(showing({filled(gradient)}))->DrawSimple(0, 32, 0);

    EXPECT_THAT(pixel(0, 8), IsColour(kOpaqueRed, kRounding));
    EXPECT_THAT(pixel(7, 8), IsColour(0xFF750089, kRounding));
    EXPECT_THAT(pixel(15, 8), IsColour(kOpaqueBlue, kRounding));
    EXPECT_THAT(pixel(39, 7), IsColour(kOpaqueRed, kRounding));
    EXPECT_THAT(pixel(47, 15), IsColour(kOpaqueBlue, kRounding));

    VectorGradientFill grey;
    grey.stops = {{0, kOpaqueBlack}, {255, kOpaqueWhite}};
    EXPECT_EQ(VectorGradient_ColourAt(grey, 128), 0xFE7F7F7F);
}

// One grey pixel, as a stream of tables and a stream without them.
std::pair<Bytes, Bytes> split_jpeg(uint8_t grey) {
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    jpeg.image_width = jpeg.image_height = jpeg.input_components = 1;
    jpeg.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&jpeg);
    const auto written_by = [&](auto write) {
        Bytes stream(2000);
        unsigned char* start = stream.data();
        unsigned long size = stream.size();
        jpeg_mem_dest(&jpeg, &start, &size);
        write();
        stream.resize(size);
        return stream;
    };
    const Bytes tables = written_by([&] { jpeg_write_tables(&jpeg); });
    const Bytes image = written_by([&] {
        JSAMPROW row = &grey;
        jpeg_start_compress(&jpeg, FALSE);
        jpeg_write_scanlines(&jpeg, &row, 1);
        jpeg_finish_compress(&jpeg);
    });
    jpeg_destroy_compress(&jpeg);
    return {tables, image};
}

TEST_F(VectorPixels, EmbeddedBitmapsOfEachFormatFill) {
    using Bitmap = Art::Bitmap;
    const auto [tables, abbreviated] = split_jpeg(200);
    Bytes jpeg(tables.begin(), tables.end() - 2);
    jpeg.insert(jpeg.end(), abbreviated.begin() + 2, abbreviated.end());
    Bytes half_alpha = *Zlib_Deflate(Bytes{128});
    half_alpha.insert(half_alpha.begin(), {static_cast<uint8_t>(half_alpha.size()), 0, 0, 0});
    const Bytes blue_red = {255, 0, 0, 255, 0, 0, 255, 255};

    // The bitmap, and the colour of its second row. A black one did not decode.
    const std::pair<Bitmap, uint32_t> cases[] = {
        {{Bitmap::kPng, 0, 0, PNG_Encode(picture({"r", "g"}))}, kOpaqueGreen},
        {{Bitmap::kRaw, 1, 2, blue_red}, kOpaqueRed},
        {{Bitmap::kPalette, 1, 2, {1, 9, 9, 9, 0, 9, 9, 9}, {}, blue_red}, kOpaqueBlue},
        {{Bitmap::kJpegWithSharedTables, 0, 0, abbreviated}, 0xFFC8C8C8},
        {{Bitmap::kJpegWithAlpha, 0, 0, jpeg, half_alpha}, 0x646464},
        {{Bitmap::kJpegWithAlpha, 0, 0, jpeg, {1, 2}}, 0},
        {{Bitmap::kJpeg, 0, 0, blue_red}, 0},
        {{Bitmap::kRaw, 1, 3, blue_red}, 0},
        {{Bitmap::kPalette, 1, 1, {2, 0, 0, 0}, {}, blue_red}, 0},
    };
    int x = 0;
    for (const auto& [bitmap, colour] : cases) {
        Art art = showing({bitmap, filled(Art::BitmapFill{0, true, {.d = 1 / kUnits}}, box(0, 0, 0, 1, 4))});
        art.jpeg_tables = tables;
        add(art)->DrawSimple(0, ++x, 0);
        EXPECT_THAT(pixel(x, 1) & kColourMask, IsColour(colour & kColourMask, kRounding)) << x;
    }
}

TEST_F(VectorPixels, BitmapsRepeatOrClamp) {
    const Art::Bitmap stripes = {.data = PNG_Encode(picture({"rg"}))};
    for (const bool repeats : {true, false}) {
        add(showing({stripes, filled(Art::BitmapFill{0, repeats, {.a = 1 / kUnits}})}))->DrawSimple(0, 0, 0);
        EXPECT_THAT(pixel(4, 4), IsColour(repeats ? kOpaqueRed : kOpaqueGreen, kRounding));
        EXPECT_EQ(g_RenderStates.GetSamplerState(0, SamplerState::AddressU), kAddressClamp);
    }
}

TEST_F(VectorPixels, FillsOfTheDataFileLieOnPages) {
    Art art =
        showing({Art::Bitmap{.frame = 1}, filled(Art::BitmapFill{0, false, {.a = 1 / kUnits}}),
                 filled(Art::Gradient{.transform = {.a = 0, .tx = 16384}, .frame = 1}, box(0, 0, 8, 16, 16))},
                8);
    art.frames = {{{1}, {2}}};
    data.add_strip(picture({"wwrgbw"}), 3).vector_art = pack::vector_block(art);
    data.load();
    Sprite_Get(0)->DrawSimple(0, 0, 0);
    EXPECT_THAT(pixel(0, 0), IsColour(kOpaqueRed, kRounding));
    EXPECT_THAT(pixel(1, 0), IsColour(kOpaqueGreen, kRounding));
    EXPECT_THAT(pixel(5, 12), IsColour(kOpaqueGreen, kRounding));
}

TEST_F(VectorPixels, ClipLayersNestEndAndLeaveTheStencilClean) {
    Art art = showing({filled(kOpaqueWhite, box(0, 0, 0, 8, 16)), filled(kOpaqueWhite, box(0, 0, 0, 16, 4)),
                       filled(kOpaqueRed), filled(kOpaqueGreen), filled(kOpaqueBlue, box(0, 0, 12, 16, 16))});
    art.frames = {{{0, 1, 4}, {2, 2}, {1, 3, 4}, {3, 4}, {4, 5}, {0, 6, 9}}};
    const CSprite* sprite = add(art);
    for (int twice = 0; twice < 2; ++twice) {
        draw_quad({0, 0, 16, 16}, kOpaqueBlack);
        sprite->DrawSimple(0, 0, 0);
        EXPECT_THAT(pixel(4, 2), IsColour(kOpaqueGreen, kRounding));
        EXPECT_THAT(pixel(4, 8), IsColour(kOpaqueRed, kRounding));
        EXPECT_EQ(pixel(12, 2), kOpaqueBlack);
        EXPECT_THAT(pixel(12, 14), IsColour(kOpaqueBlue, kRounding));
    }
}

TEST_F(VectorSprites, TheFringeIsAsManyPixelsWideAsTheLevelAndFadesOut) {
    call("draw_enable_swf_aa", true);
    call("draw_set_swf_aa_level", 0.5);
    add(showing({filled(kOpaqueWhite)}))->Draw({.xscale = 3, .yscale = 3});
    const std::vector<ColourVertex> vertices = take_vertices<ColourVertex>();
    ASSERT_EQ(vertices.size(), 12);
    EXPECT_EQ(vertices[0].colour, 0xFEFEFEFE);
    EXPECT_EQ(vertices[2].colour, 0x00FEFEFE);
    EXPECT_NEAR(vertices[2].x, 48.5, 0.01);

    add(showing({filled(kOpaqueWhite)}, 4))->Draw({});
    EXPECT_EQ(take_vertices<ColourVertex>().size(), 6);
}

TEST_F(VectorSprites, LargeMeshesComeInChunksUpToALimit) {
    Art::Mesh mesh = box(0, 0, 0, 1, 1);
    mesh.vertices.resize(65536);
    mesh.triangles.resize(6000);
    const int64_t before = g_GraphicsCounters.allocations;
    add(showing({filled(kOpaqueRed, mesh)}))->Draw({});
    EXPECT_EQ(g_GraphicsCounters.allocations - before, 2);
    EXPECT_EQ(take_vertices<ColourVertex>().size(), 18000);

    mesh.vertices.emplace_back();
    const Art::Mesh small = box(0, 0, 0, 1, 1);
    add(showing({Art::Shape{{{kOpaqueRed}, {kOpaqueRed}, {{mesh, small}, {{}, small}}}}}))->Draw({});
    EXPECT_EQ(take_vertices<ColourVertex>().size(), 6);
    EXPECT_THAT(take_console(), HasSubstr("SWF subshape has too many verts!!"));
}

TEST_F(VectorSprites, TilesCoverTheArea) {
    const CSprite* sprite = add(showing({filled(kOpaqueRed)}));
    sprite->DrawTiled(0, 5, 70, 2, 1, {true, false, {0, 0, 100, 100}}, kColourWhite, 1);
    const std::vector<ColourVertex> vertices = take_vertices<ColourVertex>();
    ASSERT_EQ(vertices.size(), 5 * 6);
    EXPECT_EQ(vertices[0].x, -27);
    EXPECT_EQ(vertices[0].y, 70);
    for (const float scale : {0.0f, 1e-6f, NAN})
        sprite->DrawTiled(0, 0, 0, scale, scale, {true, true, {0, 0, 100, 100}}, kColourWhite, 1);
    EXPECT_TRUE(take_draws().empty());
}

TEST_F(VectorSprites, SizeBoxAndMasksComeFromTheBlock) {
    Art art = showing({filled(kOpaqueRed)});
    art.bounds = {20, 40, 60, 80};
    const CSprite* plain = add(art, 1);
    EXPECT_EQ(std::tuple(plain->width, plain->height, plain->cull_radius), std::tuple(3, 4, 3));
    EXPECT_EQ(plain->bbox, (RectF{1, 2, 3, 4}));
    EXPECT_FALSE(plain->use_mask);

    art.mask_width = 5;
    art.mask_height = 2;
    art.masks = {{1, 1, 1, 1, 1, 1, 0, 0, 0, 1, 1, 1}};
    EXPECT_EQ(add(art)->masks, (std::vector<Bytes>{{0xF8, 0x88}}));

    data.sprites = {{.name = "boxed", .box = {{0, 0, 9, 9}}, .vector_art = pack::vector_block(art)}};
    data.sprites.push_back(data.sprites[0]);
    data.sprites[1].collision = pack::Sprite::kPrecise;
    data.load();
    EXPECT_EQ(Sprite_Get(0)->bbox, (RectF{0, 0, 9, 9}));
    EXPECT_FALSE(Sprite_Get(0)->GetMask(0));
    EXPECT_EQ(Sprite_Get(1)->bbox, (RectF{1, 2, 3, 4}));
    EXPECT_TRUE(Sprite_Get(1)->GetMask(0));
}

TEST_F(VectorSprites, MalformedBlocksAreRefusedAndKeepNoTexture) {
    const auto mesh = [](Art& art) -> Art::Mesh& {
        return std::get<Art::Shape>(art.items[1])[0].subshapes[0].line;
    };
    const std::function<void(Art&)> faults[] = {
        [&](Art& art) { mesh(art).style = 1; },
        [&](Art& art) { mesh(art).triangles[0][2] = 3; },
        [&](Art& art) { mesh(art).edges[0][1] = 2; },
        [](Art& art) { art.frames[0][0].item = 2; },
        [](Art& art) { art.bounds.top = NAN; },
        [](Art& art) { art.mask_width = art.mask_height = 1 << 20; },
        [](Art& art) { art = showing({Art::Bitmap{.frame = 0}}, 8); },
    };
    const int slots = GR_Texture_SlotCount();
    for (const auto& spoil : faults) {
        Art art = sample_vector_art();
        spoil(art);
        EXPECT_FALSE(add(art)) << &spoil - faults;
    }
    const Bytes whole = pack::vector_block(sample_vector_art());
    for (size_t size = 0; size < whole.size(); size += 7)
        EXPECT_FALSE(add(Bytes(whole.begin(), whole.begin() + size))) << size;
    ASSERT_TRUE(add(whole));
    EXPECT_EQ(GR_Texture_SlotCount(), slots + 2);

    data.sprites = {{.name = "cut", .vector_art = Bytes(4, 0xFF)}};
    EXPECT_THROW(data.load(), ReadError);
}

}  // namespace
}  // namespace skl::test
