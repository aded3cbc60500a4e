// What instances draw in a running room: their own sprite, other sprites, and tiles over the whole room.
#include "runtime/draw/shapes.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/view.h"
#include "runtime/world/instances/instance_sprites.h"
#include "tests/runtime/draw/draw_test.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

class InstanceDrawing : public SceneTest {
protected:
    InstanceDrawing() {
        setup.window = WindowKind::Offscreen;
        game.rooms[0].width = game.rooms[0].height = 32;
        const int object = add_object({.name = "o"});
        boot();
        sprite = test::add_sprite(4, {kOpaqueRed, kOpaqueGreen, kOpaqueBlue, kOpaqueWhite});
        self = &create(object, 8, 8);
        set(*self, "sprite_index", sprite);
        set(*self, "image_index", 1.75);
        Start_Frame();
        Graphics_ShowPixels({32, 32});
        Graphics_SetTextureInterpolation(false);
        Draw_Clear(kOpaqueBlack);
    }

    static uint32_t colour_at(int x, int y) { return GraphicsTest::pixel(x, y) | kAlphaMask; }

    int sprite;
    CInstance* self;
};

TEST_F(InstanceDrawing, DrawSelfTakesThePoseButNotTheDrawAlpha) {
    set(*self, "image_index", 3);
    set(*self, "image_xscale", -2);
    set(*self, "image_blend", 0x00FFFF);
    Draw_SetAlpha(0.5f);
    Draw_Self(*self);
    EXPECT_EQ(colour_at(0, 11), 0xFF00FFFF);
    EXPECT_EQ(colour_at(8, 8), kOpaqueBlack);
    EXPECT_EQ(g_DrawInstance, nullptr);

    Draw_Sprite(self, sprite, 0, 20, 20);
    EXPECT_THAT(colour_at(20, 20), IsColour(0xFF00007F));
}

TEST_F(InstanceDrawing, TheDirectFormsReplaceAnyNegativeFrameAndTheBuiltInsOnlyMinusOne) {
    const auto shown = [&](const char* name, std::vector<RValue> arguments) {
        call_on(self, name, arguments);
        return colour_at(1, 1);
    };
    Draw_Sprite(self, sprite, -2, 0, 0);
    EXPECT_EQ(colour_at(1, 1), kOpaqueGreen);
    EXPECT_EQ(shown("draw_sprite", {sprite, -2, 0, 0}), kOpaqueBlue);
    EXPECT_EQ(shown("draw_sprite", {sprite, -1, 0, 0}), kOpaqueGreen);
    EXPECT_EQ(shown("draw_sprite_ext", {sprite, -0.5, 0, 0, 1, 1, 0, kColourWhite, 1}), kOpaqueWhite);
    Draw_SpriteExt(self, sprite, -0.5f, 0, 0, 1, 1, 0, kColourWhite, 1);
    EXPECT_EQ(colour_at(1, 1), kOpaqueGreen);
    EXPECT_EQ(shown("draw_sprite_pos", {sprite, -1, 0, 0, 4, 0, 4, 4, 0, 4, 1}), kOpaqueWhite);
    EXPECT_EQ(shown("draw_sprite_stretched", {sprite, -1.9, 0, 0, 9, 9}), kOpaqueGreen);
}

TEST_F(InstanceDrawing, TilesReachEveryCornerOfTheRoom) {
    call("draw_sprite_tiled_ext", sprite, 2, 13, -7, 1.5, 2, kColourWhite, 1);
    for (const int edge : {0, 31}) EXPECT_EQ(colour_at(edge, edge), kOpaqueBlue);

    const RValue surface = call("surface_create", 8, 8);
    call("surface_set_target", surface);
    Draw_Clear(kOpaqueGreen);
    draw_quad({0, 0, 1, 1}, kOpaqueRed);
    call("surface_reset_target");
    Graphics_ShowPixels({32, 32});
    call("draw_surface_tiled", surface, 11, 13);
    for (const int edge : {0, 31}) EXPECT_EQ(colour_at(edge, edge), kOpaqueGreen);
    EXPECT_EQ(colour_at(3, 5), kOpaqueRed);
    EXPECT_EQ(colour_at(27, 29), kOpaqueRed);

    call("draw_surface_tiled_ext", surface, 4, 8, 2, 3, kColourWhite, 1);
    for (const auto& [x, y] : {std::pair{4, 8}, {5, 10}, {20, 8}, {21, 10}})
        EXPECT_EQ(colour_at(x, y), kOpaqueRed);
    for (const auto& [x, y] : {std::pair{6, 8}, {4, 11}, {3, 8}, {31, 31}})
        EXPECT_EQ(colour_at(x, y), kOpaqueGreen);
}

TEST_F(InstanceDrawing, MissingSpritesAndOtherKindsAreRefused) {
    EXPECT_EQ(error_of([&] { Draw_Sprite(self, 77, 0, 0, 0); }), "Unable to render sprite 77\n");
    Sprite_Get(sprite)->type = SpriteKind::Skeleton;
    expect_errors({
        {"draw_sprite_tiled", {77, 0, 0, 0}, "Trying to draw non-existing sprite."},
        {"draw_sprite_tiled",
         {sprite, 0, 0, 0},
         "draw_sprite_tiled: not supported for skeleton based sprites"},
        {"sprite_get_texture", {sprite, 0}, "sprite_get_texture: not supported for skeleton based sprites"},
        {"sprite_get_uvs", {sprite, 0}, "sprite_get_uvs: not supported for vector sprites"},
    });
    Sprite_Delete(sprite);
    EXPECT_EQ(error_of([&] { Draw_Self(*self); }), "Trying to draw non-existing sprite.");
}

}  // namespace
}  // namespace skl::test
