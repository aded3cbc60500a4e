#include "runtime/draw/circle_sprite.h"
#include "runtime/graphics/transforms.h"
#include "runtime/graphics/view.h"
#include "runtime/sprites/nine_slice.h"
#include "tests/support/graphics_test.h"
#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

class SpriteDrawing : public RecordingTest {
public:
    SpriteDrawing() {
        data.add_strip(TBitmap(32, 8), 4);
        data.add_strip(TBitmap(30, 30)).nine_slice = {{10, 10, 10, 10}};
        data.sprites.push_back({.name = "imageless"});
        data.load();
        strip = Sprite_Get(0);
        panel = Sprite_Get(1);
    }

    static int frame_drawn() { return round_to_int(take_vertices().at(0).u * 4); }

    // The quads of the panel's middle row, as "left-right@first column-last column".
    std::string middle_row(float width) {
        panel->Draw({.xscale = width / 30});
        const std::vector<TexturedVertex> vertices = take_vertices();
        std::string text;
        for (size_t i = 0; i < vertices.size(); i += 6) {
            const TexturedVertex &left = vertices[i], &right = vertices[i + 1];
            if (left.y != 10 || left.x == right.x) continue;
            text += format("%.3g-%.3g@%.3g-%.3g ", left.x, right.x, left.u * 30, right.u * 30);
        }
        return text;
    }

    SpriteData data;
    CSprite *strip, *panel;
};

TEST_F(SpriteDrawing, SpritesOfOnePageAreOneDrawCall) {
    for (int i = 0; i < 10000; ++i)
        strip->Draw({1.0f * i, i % 600 * 1.0f, 100, 1, 1, i % 7 * 10.0f, 1u * i, 0.5f});
    const std::vector<RecordedDraw> draws = take_draws();
    ASSERT_EQ(draws.size(), 1);
    EXPECT_EQ(draws[0].vertex_count, 60000);
}

TEST_F(SpriteDrawing, OnlyDrawFloorsTheImageIndex) {
    strip->Draw({.image_index = -0.5f});
    EXPECT_EQ(frame_drawn(), 3);
    strip->DrawSimple(-0.5f, 0, 0);
    EXPECT_EQ(frame_drawn(), 0);
    strip->DrawInstance(nullptr, {.image_index = 6.9f});
    EXPECT_EQ(frame_drawn(), 2);

    strip->sequence = Struct_Create();
    strip->Draw({.image_index = -1});
    strip->DrawInstanceSimple(nullptr, -2, 0, 0);
    EXPECT_EQ(frame_drawn(), 2);
}

TEST_F(SpriteDrawing, OnlyTheSimpleFormTakesTheDrawAlpha) {
    Draw_SetAlpha(0.5f);
    for (const CSprite* sprite : {strip, panel}) {
        sprite->DrawSimple(0, 0, 0);
        EXPECT_EQ(take_vertices().at(0).colour, 0x7FFFFFFF);
        sprite->Draw({});
        EXPECT_EQ(take_vertices().at(0).colour, kOpaqueWhite);
        sprite->DrawInstanceSimple(nullptr, 0, 0, 0);
        EXPECT_EQ(take_vertices().at(0).colour, kOpaqueWhite);
    }
}

TEST_F(SpriteDrawing, WhatTheViewCannotShowIsLeftOut) {
    const auto is_drawn = [&](const SpritePose& pose) {
        strip->Draw(pose);
        return !take_draws().empty();
    };
    EXPECT_TRUE(is_drawn({.x = -11}));
    EXPECT_FALSE(is_drawn({.x = -13}));
    EXPECT_TRUE(is_drawn({.x = -13, .xscale = 0, .yscale = -2}));
    EXPECT_FALSE(is_drawn({.y = 500}));

    Matrix moved = kIdentityMatrix;
    moved[13] = -100;
    Graphics_SetMatrix(MatrixType::World, moved);
    EXPECT_TRUE(is_drawn({.y = 500}));
    g_View.culling_suspended = true;
    EXPECT_TRUE(is_drawn({.x = 9999}));
}

TEST_F(SpriteDrawing, FailuresAreReported) {
    Sprite_Get(2)->Draw({});
    Sprite_Get(2)->DrawStretched(0, {0, 0, 5, 5}, kColourWhite, 1);
    EXPECT_EQ(take_console(),
              "Error attempting to draw sprite imageless\nError attempting to draw sprite (10) imageless\n");
    EXPECT_THAT(error_of([&] {
                    panel->DrawPart(0, {0, 0, 1, 1}, 0, 0, 1, 1, kColourWhite, 1);
                }),
                HasSubstr("nine-slice drawing enabled"));
}

TEST_F(SpriteDrawing, NineSliceFillsTheCentreByItsMode) {
    EXPECT_EQ(middle_row(60), "0-10@0-10 10-50@10-20 50-60@20-30 ");
    EXPECT_EQ(middle_row(15), "0-10@0-10 10-15@20-25 ");
    EXPECT_EQ(middle_row(6), "0-6@0-6 ");

    const std::pair<TileMode, std::string> cases[] = {
        {TileMode::Repeat, "10-20@10-20 20-30@10-20 30-35@10-15 "},
        {TileMode::Mirror, "10-20@10-20 20-30@20-10 30-35@10-15 "},
        {TileMode::Once, "10-20@10-20 "},
        {TileMode{7}, "10-20@10-20 "},
        {TileMode::Hide, ""},
    };
    for (const auto& [mode, centre] : cases) {
        panel->nineslice->tilemode[4] = mode;
        panel->nineslice->InvalidateCache();
        EXPECT_EQ(middle_row(45), "0-10@0-10 " + centre + "35-45@20-30 ");
    }
    EXPECT_EQ(middle_row(90), "0-10@0-10 80-90@20-30 ");
}

TEST_F(SpriteDrawing, NineSliceLeavesOutWhatWasCropped) {
    TexturePageEntry& entry = *panel->frames[0];
    entry.target_x = 15;
    entry.source_width = entry.target_width = 12;
    panel->nineslice->tilemode[1] = TileMode::Repeat;
    EXPECT_EQ(middle_row(45), "22.5-35@0-5 35-42@5-12 ");
    call("variable_struct_set", panel->nineslice, "tilemode", array_of(0, 0, 0, 0, 2));
    EXPECT_EQ(middle_row(45), "15-20@0-5 20-25@5-0 35-42@5-12 ");
}

class SpritePixels : public PixelTest {
public:
    static void expect_screen(const std::vector<std::string>& rows) {
        const CBitmap32 expected(picture(rows), false, false, /*keep_alpha=*/false);
        const CBitmap32 shown(screen(), 0, 0, expected.width, expected.height);
        EXPECT_EQ(CBitmap32(shown, false, false, false).pixels, expected.pixels);
    }

    SpriteData data;
};

TEST_F(SpritePixels, ScaledMirroredAndRotated) {
    data.add_strip(picture({"wwrg", "wwb."}), 2);
    data.load();
    Sprite_Get(0)->Draw({1, 0, 0, 2, 1});
    Sprite_Get(0)->Draw({1, 7, 0, -1, 1});
    Sprite_Get(0)->Draw({1, 8, 2, 1, 1, 90});
    Sprite_Get(0)->Draw({.x = 11, .colour = kOpaqueGreen});
    expect_screen({"rrgg.gr.g..gg",  //
                   "bb....b.rb.gg"});
}

TEST_F(SpritePixels, ACroppedFrameLooksLikeAWholeOne) {
    data.add_strip(picture({"......", "..rg..", "..bw..", "......", "......"}));
    const int page = data.textures.add_page({.data = PNG_Encode(picture({"gggg", "wrgw", "wbwr", "gggg"}))});
    const int cropped = data.textures.add_entry({.page = page,
                                                 .x = 1,
                                                 .y = 1,
                                                 .width = 2,
                                                 .height = 2,
                                                 .offset_x = 2,
                                                 .offset_y = 1,
                                                 .frame_width = 6,
                                                 .frame_height = 5});
    data.sprites.push_back({.name = "cropped", .width = 6, .height = 5, .frames = {cropped}});
    data.load();

    constexpr QuadColours kPlain = {kColourWhite, kColourWhite, kColourWhite, kColourWhite};
    const std::pair<const char*, std::function<void(const CSprite&)>> cases[] = {
        {"turned and scaled",
         [&](auto& s) {
             s.DrawGeneral(0, {0, 0, 6, 5}, 9, 30, 7, 3, 30, kPlain, 1);
         }},
        {"turned and mirrored",
         [&](auto& s) {
             s.DrawGeneral(0, {0, 0, 6, 5}, 9, 9, -5, 4, 90, kPlain, 1);
         }},
        {"from inside",
         [&](auto& s) {
             s.DrawGeneral(0, {3, 1, 3, 4}, 9, 9, 8, 8, 0, kPlain, 1);
         }},
        {"a part",
         [](auto& s) {
             s.DrawPart(0, {1, 2, 3, 3}, 9, 9, 8, 8, kColourWhite, 1);
         }},
        {"four corners",
         [](auto& s) {
             s.DrawPos(0, {{{20.3f, 3}, {40, 9}, {61, 60.2f}, {2, 50}}}, kColourWhite, 1);
         }},
        {"mirrored tiles", [](auto& s) { s.DrawTiled(0, 3, 4, -2, 3, {}, kColourWhite, 1); }},
    };
    for (const auto& [name, draw] : cases) {
        std::vector<uint32_t> shown[2];
        for (const int sprite : {0, 1}) {
            GR_D3D_Clear(kOpaqueBlack);
            draw(*Sprite_Get(sprite));
            shown[sprite] = screen().pixels;
        }
        EXPECT_EQ(shown[0], shown[1]) << name;
        EXPECT_GT(std::ranges::count(shown[0], kOpaqueWhite), 0) << name;
    }
}

TEST_F(SpritePixels, TilesReachEveryCornerAlsoWhenMirroredOrMoved) {
    data.add_strip(TBitmap(30, 30, kOpaqueRed));
    data.load();
    for (const float scale : {1.0f, -1.0f}) {
        for (const float shift : {0.0f, -500.0f}) {
            Matrix moved = kIdentityMatrix;
            moved[12] = moved[13] = shift;
            Graphics_SetMatrix(MatrixType::World, moved);
            GR_D3D_Clear(kOpaqueBlack);
            Sprite_Get(0)->DrawTiled(0, 7, 9, scale, scale, {}, kColourWhite, 1);
            for (const int edge : {0, 63}) {
                EXPECT_EQ(pixel(edge, edge), kOpaqueRed) << scale << " moved by " << shift;
                EXPECT_EQ(pixel(edge, 63 - edge), kOpaqueRed) << scale << " moved by " << shift;
            }
        }
    }
}

TEST_F(SpritePixels, NineSliceKeepsItsCorners) {
    pack::Sprite& record = data.add_strip(picture({"rggr", "bw.b", "rggr"}));
    record.nine_slice = {{1, 1, 1, 1, true, {0, 0, 0, 0, 1}}};
    record.origin_x = 4;
    data.load();
    Sprite_Get(0)->DrawStretched(0, {0, 0, 7, 4}, kColourWhite, 1);
    Sprite_Get(0)->Draw({0, 8, 0, -1.5f, 1});
    expect_screen({"rgggggr.rggggr",  //
                   "bw.w.wb.b.w.wb",  //
                   "bw.w.wb.rggggr",  //
                   "rgggggr......."});
}

TEST_F(SpritePixels, ASpriteMadeFromASurfaceIsDrawnEvenWhenDeletedAtOnce) {
    const RValue surface = call("surface_create", 8, 8);
    call("surface_set_target", surface);
    GR_D3D_Clear(kOpaqueBlue);
    draw_quad({3, 2, 5, 3}, kOpaqueRed);
    call("surface_reset_target");

    const RValue sprite = call("sprite_create_from_surface", surface, 2, 2, 4, 2, true, false, 1, 0);
    EXPECT_EQ(call("sprite_get_bbox_right", sprite), 2);
    Sprite_Get(0)->DrawSimple(0, 1, 1);
    EXPECT_EQ(call("sprite_delete", sprite), 1);
    EXPECT_EQ(call("sprite_delete", sprite), -1);
    expect_screen({"....", ".rr.", "...."});
    EXPECT_EQ(call("sprite_create_from_surface", 99, 0, 0, 4, 2, true, false, 0, 0), -1);
}

TEST_F(SpritePixels, TheCircleSpriteHasTransparentCorners) {
    Draw_SetColour(kOpaqueGreen);
    const TBitmap& image = *Sprite_Get(Sprite_CreateCircle(Sprite_AddBlank()))->GetFrameBitmap(0);
    EXPECT_EQ(image.at(32, 32), kOpaqueGreen);
    EXPECT_EQ(Pixel_Alpha(image.at(63, 0)), 0);
}

}  // namespace
}  // namespace skl::test
