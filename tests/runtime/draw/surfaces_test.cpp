#include <gif_lib.h>

#include "runtime/draw/shapes.h"
#include "runtime/graphics/surface.h"
#include "tests/runtime/draw/draw_test.h"

namespace skl::test {
namespace {

class Surfaces : public DrawTest<PixelTest> {
protected:
    static RValue filled(int width, int height, uint32_t colour,
                         SurfaceFormat pixel_format = SurfaceFormat::Rgba8Unorm) {
        const RValue surface = call("surface_create", width, height, static_cast<int>(pixel_format));
        call("surface_set_target", surface);
        Draw_Clear(colour);
        call("surface_reset_target");
        return surface;
    }

    TBitmap saved(const std::string& name) {
        return Image_Decode(as_bytes(folder.read(name)), false).value();
    }
};

TEST_F(Surfaces, CopyReplacesPixelsWithoutBlending) {
    const RValue canvas = filled(8, 8, kOpaqueBlue);
    call("surface_copy_part", canvas, 4, 4, filled(4, 4, 0x400000FF), 0, 0, 2, 2);
    expect_results({{"surface_getpixel_ext", {canvas, 5, 5}, 0x400000FF},
                    {"surface_getpixel", {canvas, 6, 6}, 0xFF0000},
                    {"surface_getpixel", {canvas, 99, 0}, 0}});
    call("draw_surface_stretched", canvas, 10, 10, 16, 16);
    EXPECT_EQ(pixel(25, 11), kOpaqueBlue);
}

TEST_F(Surfaces, KeepWhatWasDrawnWhenTexturesAreFlushed) {
    const RValue canvas = filled(8, 8, kOpaqueRed), other = filled(8, 8, kOpaqueBlue);
    call("surface_set_target", canvas);
    call("draw_texture_flush");
    call("texture_flush", call("surface_get_texture", canvas));
    draw_quad({0, 0, 4, 8}, kOpaqueGreen);
    call("surface_reset_target");
    expect_results({{"surface_getpixel", {canvas, 1, 1}, 0x00FF00},
                    {"surface_getpixel", {canvas, 6, 6}, 0x0000FF},
                    {"surface_getpixel", {other, 1, 1}, 0xFF0000}});
}

TEST_F(Surfaces, ThePixelUnderAPointIsReadFromTheTarget) {
    const RValue canvas = filled(8, 8, kOpaqueRed);
    call("surface_set_target", canvas);
    draw_quad({2, 5, 3, 6}, 0xFF332211);
    expect_results({{"draw_getpixel", {2, 5}, 0x332211},
                    {"draw_getpixel_ext", {3, 5}, kOpaqueRed},
                    {"draw_getpixel", {8, 5}, 0}});
    Graphics_SetViewArea({100, 200, 4, 4});
    expect_results({{"draw_getpixel", {101, 202.5}, 0x332211}});
    call("surface_reset_target");
    expect_results({{"draw_getpixel", {2, 5}, 0}});
}

TEST_F(Surfaces, AreDescribedTargetedAndCopied) {
    const RValue red = filled(8, 4, kOpaqueRed), canvas = filled(8, 8, kOpaqueBlue);
    const RValue texture = call("surface_get_texture", red);
    expect_results({
        {"surface_get_width", {red}, 8},
        {"surface_get_height", {red}, 4},
        {"surface_get_format", {red}, 6},
        {"surface_format_is_supported", {6}, 1},
        {"surface_format_is_supported", {7}, 0},
        {"surface_depth_disable", {true}, kUndefined},
        {"surface_get_depth_disable", {}, 1},
        {"surface_depth_disable", {false}, kUndefined},
        {"surface_get_depth_disable", {}, 0},
        {"texture_get_texel_width", {texture}, 1 / 8.0},
        {"texture_get_texel_height", {texture}, 1 / 4.0},
        {"texture_get_width", {texture}, 1},
        {"texture_get_height", {texture}, 1},

        {"surface_set_target", {canvas}, 1},
        {"surface_get_target", {}, canvas},
        {"surface_set_target_ext", {1, red}, 1},
        {"surface_get_target_ext", {0}, canvas},
        {"surface_get_target_ext", {1}, red},
        {"surface_get_target_ext", {4}, -1},
        {"surface_reset_target", {}, 1},

        {"surface_copy", {canvas, 2, 3, red}, kUndefined},
        {"surface_getpixel", {canvas, 2, 3}, 0x0000FF},
        {"surface_getpixel", {canvas, 7, 6}, 0x0000FF},
        {"surface_getpixel", {canvas, 1, 3}, 0xFF0000},
        {"surface_getpixel", {canvas, 2, 7}, 0xFF0000},
    });
}

TEST_F(Surfaces, PixelsBecomeValuesByFormat) {
    EXPECT_EQ(call("surface_getpixel", filled(1, 1, kOpaqueGreen, SurfaceFormat::Rgba16Float), 0, 0),
              array_of(0, 1, 0));
    EXPECT_EQ(call("surface_getpixel_ext", filled(1, 1, kOpaqueRed, SurfaceFormat::Rgba4Unorm), 0, 0),
              RValue(kOpaqueRed));
    EXPECT_EQ(call("surface_getpixel_ext", filled(1, 1, 0x332211, SurfaceFormat::Rg8Unorm), 0, 0),
              RValue(0x2211));
}

TEST_F(Surfaces, SavesKeepAlphaOnlyOfASurface) {
    call("surface_save", filled(3, 2, 0x400000FF), "surface.png");
    EXPECT_EQ(saved("surface.png").pixels, std::vector<uint32_t>(6, 0x400000FF));
    call("surface_save_part", filled(3, 2, kOpaqueRed), "surface.png", 3, 0, 2, 2);
    EXPECT_EQ(saved("surface.png").width, 3) << "a part that misses the surface writes nothing";
    Draw_Clear(0x400000FF);
    call("screen_save_part", "screen.png", -10, 60, 20, INT32_MAX);
    EXPECT_EQ(saved("screen.png").pixels, std::vector<uint32_t>(10 * 4, kOpaqueRed));
}

TEST_F(Surfaces, ReportsMisuse) {
    const RValue target = filled(4, 4, 0, SurfaceFormat::R8Unorm);
    call("surface_set_target", target);
    expect_errors({
        {"surface_create", {4, 4, 7}, "Surface can't be created with format 7\n"},
        {"surface_create_ext", {"name", 4, 4}, "surface_create_ext() not supported"},
        {"surface_resize", {target, 9000, 1}, "Invalid surface dimensions"},
        {"surface_resize", {77, 1, 1}, "Surface does not exist"},
        {"draw_surface", {77, 0, 0}, "Trying to use non-existing surface."},
        {"surface_save",
         {target, "a.png"},
         "F_SurfaceSave: surface format is surface_r8unorm but must be surface_rgba8unorm"},
        {"surface_free",
         {target},
         "Surface in use via surface_set_target(). It can not be freed until it has been removed from the "
         "surface stack."},
    });
}

TEST_F(Surfaces, RecordsAGifOfSeveralFrames) {
    constexpr uint32_t kOrange = 0xFF1080F0;
    const RValue gif = call("gif_open", 30, 20, kColourWhite);
    const RValue surface = filled(30, 20, kOrange);
    expect_results({{"gif_add_surface", {gif, surface, 7, -10, 0, 0}, 0},
                    {"gif_add_surface", {gif, surface, 9, -10, 0}, 0},
                    {"gif_add_surface", {gif, 77, 1}, -1},
                    {"gif_save", {gif, "../outside.gif"}, -1},
                    {"gif_save", {gif, "a.gif"}, 0},
                    {"gif_save_buffer", {gif}, -1}});
    call("gif_add_surface", call("gif_open", 30, 20), surface, 7);
    const RValue buffer = call("gif_save_buffer", gif);
    EXPECT_EQ(call("buffer_peek", buffer, 0, 13), "GIF89a\x1E") << "its id is given out again";
    EXPECT_EQ(call("buffer_tell", buffer), call("buffer_get_size", buffer));

    GifFileType* file = DGifOpenFileName((folder / "a.gif").c_str(), nullptr);
    const ScopeExit close([=] { DGifCloseFile(file, nullptr); });
    ASSERT_TRUE(file && DGifSlurp(file));
    ASSERT_EQ(file->ImageCount, 2);
    const auto colour = [&](int frame, int x) {
        const SavedImage& image = file->SavedImages[frame];
        const GifColorType entry = image.ImageDesc.ColorMap->Colors[image.RasterBits[x]];
        return Colour_FromRGB(entry.Red, entry.Green, entry.Blue);
    };
    EXPECT_EQ(colour(0, 9), 0xDFEFEFu);
    EXPECT_EQ(colour(0, 10), 0x1F8FEFu);
    EXPECT_EQ(colour(1, 9), kColourBlack);
    EXPECT_THAT(colour(1, 10), IsColour(kOrange & kColourMask, 4));
    GraphicsControlBlock control;
    DGifSavedExtensionToGCB(file, 1, &control);
    EXPECT_EQ(control.DelayTime, 9);

    expect_errors({{"gif_add_surface", {call("gif_open", 10, 10), surface, 1}, "Gif too small"}});
}

}  // namespace
}  // namespace skl::test
