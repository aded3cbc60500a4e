#include "runtime/graphics/surface_draw.h"
#include "tests/runtime/skeletons/skeleton_test.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

constexpr uint32_t kOpaqueYellow = kOpaqueRed | kOpaqueGreen;

class SkeletonPixels : public SkeletonTest {
protected:
    SkeletonPixels() {
        setup.window = WindowKind::Offscreen;
        on(object, kEventDraw, kDrawNormal, [this](CInstance&) { drawing_(); });
    }

    // Runs a frame in which this is the walker's Draw event.
    void draw(std::function<void()> drawing) {
        drawing_ = [&] {
            const RValue surface = call("surface_create", 200, 200);
            call("surface_set_target", surface);
            call("draw_clear", kColourBlack);
            call("gpu_set_texfilter", false);
            drawing();
            call("surface_reset_target");
            picture = *GR_Surface_Screenshot_Part(RValue_ToInt32(surface), {0, 0, 200, 200});
            call("surface_free", surface);
        };
        step();
        drawing_ = [] {};
    }
    void draw_self() {
        draw([&] { ask("draw_self"); });
    }

    TBitmap picture;

private:
    std::function<void()> drawing_ = [] {};
};

TEST_F(SkeletonPixels, SlotsAreDrawnInOrderTurnedAndTinted) {
    start();
    walker->i_imageindex = 20;
    draw_self();
    EXPECT_EQ(picture.at(110, 109), kOpaqueRed);
    EXPECT_EQ(picture.at(109, 109), kOpaqueBlack);
    EXPECT_EQ(picture.at(120, 92), kOpaqueGreen);

    walker->SetImageAngle(90);
    walker->SetImageBlend(0xFFFF80);
    ask("skeleton_skin_set", "pale");
    ask("skeleton_slot_colour_set", "body", 0x00FFFF, 1);
    draw_self();
    EXPECT_THAT(picture.at(105, 80), IsColour(0xFF00FF80));
    EXPECT_EQ(picture.at(88, 80), kOpaqueGreen);
}

TEST_F(SkeletonPixels, TurnedRegionsShowUprightFromAnyPlaceOnAPageOrFromAFile) {
    TBitmap crowded(64, 64, kOpaqueWhite);
    for (int i = 0; i < 32 * 16; ++i) crowded.at(20 + i % 32, 30 + i / 32) = parts_page().pixels[i];
    const int crowded_page = game.textures.add_page({PNG_Encode(crowded)});
    game.sprites[sprite].frames = {game.textures.add_entry({crowded_page, 20, 30, 32, 16})};
    write_rig_files(kWalker);
    start();
    for (const RValue& which : {RValue(sprite), call("sprite_add", kRigFile, 1, false, false, 0, 0)}) {
        draw([&] {
            ask("draw_skeleton_time", which, "jump", "festive", 0.25, 50, 100, 2, 2, 0, kColourWhite, 1);
        });
        EXPECT_EQ(picture.at(42, 46), kOpaqueBlack);
        EXPECT_EQ(picture.at(50, 46), kOpaqueRed);
        EXPECT_EQ(picture.at(58, 46), kOpaqueBlue);
    }
}

TEST_F(SkeletonPixels, BlendModesCountOnlyWhenSwitchedOnAndAreUndone) {
    start();
    call("draw_enable_skeleton_blendmodes", true);
    draw([&] {
        ask("draw_self");
        EXPECT_EQ(Graphics_GetBlendMode(), BlendMode::Normal);
    });
    EXPECT_EQ(picture.at(100, 92), kOpaqueYellow);
}

TEST_F(SkeletonPixels, AShaderGetsEachSlotsDarkColour) {
    game.shaders = {{"sh_dark", R"(#version 330 core
uniform vec4 sk_SkeletonTintBlackColour;
out vec4 pixel;
void main() { pixel = vec4(sk_SkeletonTintBlackColour.rga, 1); })"}};
    start();
    walker->SetImageAlpha(0.8f);
    draw([&] {
        call("shader_set", 0);
        ask("draw_self");
        call("shader_reset");
    });
    EXPECT_THAT(picture.at(100, 105), IsColour(0xFFCC80FF));
    EXPECT_THAT(picture.at(100, 92), IsColour(0xFFCC0000));
}

TEST_F(SkeletonPixels, AClipCutsTheSlotsUpToItsEnd) {
    game.sprites[sprite].skeleton->json = R"({"bones": [{"name": "b"}],
        "slots": [{"name": "clip", "bone": "b", "attachment": "clip"}, {"name": "in", "bone": "b", "attachment": "red"},
                  {"name": "out", "bone": "b", "attachment": "green"}],
        "skins": [{"name": "default", "attachments": {
            "clip": {"clip": {"type": "clipping", "end": "in", "vertexCount": 3, "vertices": [0,0, 40,0, 0,40]}},
            "in": {"red": {"width": 60, "height": 60}}, "out": {"green": {"x": -20, "width": 8, "height": 8}}}}]})";
    start();
    draw_self();
    EXPECT_EQ(picture.at(110, 90), kOpaqueRed);
    EXPECT_EQ(picture.at(125, 75), kOpaqueBlack);
    EXPECT_EQ(picture.at(135, 98), kOpaqueBlack);
    EXPECT_EQ(picture.at(80, 100), kOpaqueGreen);
}

TEST_F(SkeletonPixels, ACopyShowsCustomAttachmentsAndOnlyDrawSkeletonChangesTheInstance) {
    const int badge = add_sprite({.name = "s_badge", .frames = {game.textures.add_entry({0, 16, 0, 8, 8})}});
    start();
    ask("skeleton_attachment_create_colour", "pin", badge, 0, 20, 0, 1, 1, 0, 0xFF0000, 1);
    ask("skeleton_attachment_set", "hat", "pin");
    const auto draw_jump = [&](const char* function, int subject) {
        draw([&] { ask(function, subject, "jump", "pale", 10, 50, 50, 1, 1, 0, kColourWhite, 1); });
        EXPECT_EQ(picture.at(45, 31), kOpaqueWhite) << function;
    };
    draw_jump("draw_skeleton_instance", walker->i_id);
    EXPECT_EQ(picture.at(70, 30), kOpaqueBlue);
    EXPECT_EQ(ask("skeleton_animation_get"), "walk");
    draw_jump("draw_skeleton", sprite);
    EXPECT_EQ(ask("skeleton_animation_get"), "jump");
}

TEST_F(SkeletonPixels, AnotherSkeletonSpriteIsNotDrawnWithTheInstancesRig) {
    const int puppet = add_sprite(skeleton_sprite("s_puppet", kPuppetRig, page));
    start();
    draw([&] { ask("draw_sprite", puppet, 0, 50, 50); });
    EXPECT_EQ(picture.at(48, 45), kOpaqueRed);
    EXPECT_EQ(picture.at(48, 55), kOpaqueBlack);
}

TEST_F(SkeletonPixels, OutlinesAreTheExtentsAndThePolygons) {
    start();
    call("draw_set_colour", 0xFF0000);
    const auto blue_pixels = [&] { return std::ranges::count(picture.pixels, kOpaqueBlue); };
    draw([&] { ask("draw_skeleton_collision", sprite, "walk", 0, 50, 50, 1, 1, 0, 0); });
    EXPECT_NEAR(blue_pixels(), 4 * 20 + 19, 3);
    EXPECT_EQ(std::ranges::count(picture.pixels, kOpaqueRed), 0);
    ask("skeleton_collision_draw_set", true);
    draw_self();
    EXPECT_NEAR(blue_pixels(), 4 * 20 + 19, 3);
}

}  // namespace
}  // namespace skl::test
