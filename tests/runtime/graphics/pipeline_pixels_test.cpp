// What the built-in shaders and the render states do to pixels, on real OpenGL.
#include <epoxy/gl.h>

#include "runtime/graphics/device_contents.h"
#include "runtime/graphics/lights.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface_draw.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

using Pipeline = PixelTest;
using SurfacePixels = PixelTest;

constexpr RectF kAll{0, 0, 64, 64};

// Four by four pixels: red in the top-left quarter, the rest blue.
int marked_surface() {
    const int surface = GR_Surface_Create(4, 4);
    GR_Surface_SetTarget(0, surface);
    GR_D3D_Clear(kOpaqueBlue);
    draw_quad({0, 0, 2, 2}, kOpaqueRed);
    GR_Surface_ResetTarget();
    return surface;
}

TEST_F(Pipeline, RowZeroIsTheTopAndEdgesFollowTheTopLeftRule) {
    draw_quad({2.5f, 3.5f, 4.5f, 5.5f}, kOpaqueRed);
    const TBitmap picture = screen();
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x)
            ASSERT_EQ(picture.at(x, y), x >= 2 && x < 4 && y >= 3 && y < 5 ? kOpaqueRed : kOpaqueBlack)
                << x << ',' << y;
    }
}

TEST_F(Pipeline, TheWindowShowsTheFrameUpright) {
    draw_quad({0, 0, 1, 1}, kOpaqueRed);
    ASSERT_TRUE(End_Frame(true));
    uint32_t top_left = 0;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glReadPixels(0, 63, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &top_left);  // the window's rows count upwards
    EXPECT_EQ(top_left, kOpaqueRed);
}

TEST_F(Pipeline, BlendModesAndTheWriteMask) {
    const std::pair<BlendMode, uint32_t> cases[] = {{BlendMode::Normal, 0xBF2020A0},
                                                    {BlendMode::Add, 0xFF4040C0},
                                                    {BlendMode::Max, 0xBF404080},
                                                    {BlendMode::Subtract, 0x7F404000}};
    for (const auto& [mode, expected] : cases) {
        GR_D3D_Clear(0xFF404040);
        Graphics_SetBlendMode(mode);
        draw_quad(kAll, 0x800000FF);
        EXPECT_THAT(pixel(9, 9), IsColour(expected)) << static_cast<int>(mode);
    }
    Graphics_SetBlendMode(BlendMode::Normal);
    Graphics_SetColourWrite(false, true, false, true);
    GR_D3D_Clear(kOpaqueBlue);
    draw_quad(kAll, kOpaqueWhite);
    EXPECT_EQ(pixel(9, 9), kOpaqueBlue | kOpaqueGreen);
}

TEST_F(Pipeline, DepthStencilAndCulling) {
    g_RenderStates.SetRenderState(RenderState::ZTestEnable, true);
    for (const auto& [depth, colour] : {std::pair{0, kOpaqueRed}, {-1, kOpaqueGreen}, {1, kOpaqueBlue}}) {
        Graphics_SetDepth(depth);
        draw_quad(kAll, colour);
    }
    EXPECT_EQ(pixel(9, 9), kOpaqueGreen);

    g_RenderStates.SetRenderState(RenderState::ZTestEnable, false);
    g_RenderStates.SetRenderState(RenderState::StencilEnable, true);
    g_RenderStates.SetRenderState(RenderState::StencilRef, 1);
    g_RenderStates.SetRenderState(RenderState::StencilPass, StencilOp::Replace);
    draw_quad({0, 0, 4, 4}, 0);
    g_RenderStates.SetRenderState(RenderState::StencilFunc, Comparison::Equal);
    g_RenderStates.SetRenderState(RenderState::CullMode, CullMode::Back);
    draw_quad(kAll, kOpaqueRed);  // clockwise, so a front face
    g_RenderStates.SetRenderState(RenderState::CullMode, CullMode::Front);
    draw_quad(kAll, kOpaqueBlue);
    EXPECT_EQ(pixel(1, 1), kOpaqueRed);
    EXPECT_EQ(pixel(9, 9), kOpaqueGreen);
}

TEST_F(Pipeline, AlphaTestAndFog) {
    g_RenderStates.SetRenderState(RenderState::BlendEnable, false);
    g_RenderStates.SetRenderState(RenderState::AlphaTestEnable, true);
    g_RenderStates.SetRenderState(RenderState::AlphaTestRef, 100);
    draw_quad({0, 0, 4, 4}, 100u << 24 | 0xFF);
    draw_quad({4, 0, 8, 4}, 101u << 24 | 0xFF);
    Graphics_SetFog(true, kOpaqueBlue, kMaxDrawDepth - 10, kMaxDrawDepth + 10);
    draw_quad({8, 0, 12, 4}, 0xC00000FF);
    EXPECT_EQ(pixel(1, 1), kOpaqueBlack);
    EXPECT_EQ(pixel(5, 1), 101u << 24 | 0xFF);
    EXPECT_THAT(pixel(9, 1), IsColour(0xC0800080));
}

TEST_F(Pipeline, LightsShineOnlyOnWhatFacesThemInRange) {
    const auto lit_pixel = [] {
        auto* vertex = VertexBuilder_Alloc<LitVertex>(Primitive::TriangleList, nullptr, 3);
        for (const auto& [x, y] : {std::pair{0.f, 0.f}, {8.f, 0.f}, {0.f, 8.f}})
            *vertex++ = {x, y, 0, 0, 0, -1, kOpaqueWhite, 0, 0};
        return pixel(1, 1);
    };
    Light_SetAmbient(0x200000);
    Light_DefineDirection(0, {0, 0, 5}, kOpaqueRed);
    Light_DefineDirection(1, {1, 0, 0}, kOpaqueBlue);
    Light_DefinePoint(2, {0, 0, -1000}, 500, kOpaqueGreen);
    for (int light = 0; light < 3; ++light) Light_Enable(light, true);
    EXPECT_EQ(lit_pixel(), kOpaqueWhite);
    Light_SetLighting(true);
    EXPECT_THAT(lit_pixel(), IsColour(0xFF2000FF));
    Light_DefinePoint(2, {0, 0, -1000}, 2000, kOpaqueGreen);
    EXPECT_THAT(lit_pixel(), IsColour(0xFF20FFFF));
}

TEST_F(Pipeline, ClearKeepsToTheViewportWhateverTheStates) {
    Graphics_SetColourWrite(false, false, false, false);
    Graphics_SetFog(true, kOpaqueBlue, 0, 0.5f);
    Graphics_SetViewport({8, 4, 16, 16});
    GR_D3D_Clear(0x400000FF);
    draw_quad(kAll, kOpaqueGreen);  // the mask is in force again
    EXPECT_EQ(pixel(8, 4), 0x400000FFu);
    EXPECT_EQ(pixel(23, 19), 0x400000FFu);
    EXPECT_EQ(pixel(8, 20), kOpaqueBlack);
    EXPECT_EQ(pixel(7, 4), kOpaqueBlack);
}

TEST_F(Pipeline, DrawingGoesOnAfterTheDeviceIsReplaced) {
    GR_D3D_RecreateDevice();
    End_Frame(false);
    Start_Frame();
    draw_quad(kAll, kOpaqueGreen, Graphics_WhitePixel());
    EXPECT_EQ(pixel(9, 9), kOpaqueGreen);
}

TEST_F(SurfacePixels, ASurfaceIsDrawnAndCopiedUpright) {
    const int surface = marked_surface();
    GR_Surface_Draw(surface, 10, 20);
    EXPECT_EQ(pixel(11, 21), kOpaqueRed);
    EXPECT_EQ(pixel(11, 22), kOpaqueBlue);
    EXPECT_EQ(pixel(14, 20), kOpaqueBlack);

    const int copy = GR_Surface_Create(8, 8);
    GR_Surface_SetTarget(0, copy);
    GR_Texture_CopyRegion(*GR_Surface_GetPlatformTexture(copy), 5, 6, *GR_Surface_GetPlatformTexture(surface),
                          {1, 1, 2, 1});
    GR_Surface_ResetTarget();
    EXPECT_THAT(GR_Surface_Screenshot_Part(copy, {4, 6, 4, 1})->pixels,
                testing::ElementsAre(0, kOpaqueRed, kOpaqueBlue, 0));
}

TEST_F(SurfacePixels, TransfersAreClipped) {
    const int surface = marked_surface();
    PlatformTexture* texture = GR_Surface_GetPlatformTexture(surface);
    EXPECT_THAT(GR_Surface_Screenshot_Part(surface, {-1, -1, 2, 2})->pixels,
                testing::ElementsAre(0, 0, 0, kOpaqueRed));
    EXPECT_THAT(take_console(), testing::HasSubstr("outside surface bounds: x = -1, y = -1, w = 2, h = 2"));
    for (const PixelRect& area :
         {PixelRect{4, 0, 1, 1}, {0, 0, 1 << 20, 1 << 20}, {INT32_MIN, 0, INT32_MAX, 1}, {0, 0, -1, 1}})
        EXPECT_TRUE(GR_Texture_ReadPixels(texture, area).empty());

    TBitmap block(2, 2);
    block.pixels = {1, 2, 3, 4};
    GR_Texture_WritePixels(block.bytes(), texture, {3, -1, 2, 2});
    EXPECT_THAT(GR_Surface_Screenshot_Part(surface, {2, 0, 2, 2})->pixels,
                testing::ElementsAre(kOpaqueBlue, 3, kOpaqueBlue, kOpaqueBlue));
}

TEST_F(SurfacePixels, EveryFormatStoresRedAsDocumented) {
    using enum SurfaceFormat;
    const std::pair<SurfaceFormat, Bytes> cases[] = {
        {R8Unorm, {0xFF}},     {Rg8Unorm, {0xFF, 0}},          {Rgba4Unorm, {0, 0xFF}},
        {R16Float, {0, 0x3C}}, {R32Float, {0, 0, 0x80, 0x3F}}, {Rgba16Float, {0, 0x3C, 0, 0, 0, 0, 0, 0x3C}},
    };
    for (const auto& [format, expected] : cases) {
        SCOPED_TRACE(GR_Surface_FormatName(format));
        ASSERT_TRUE(GR_Surface_IsFormatSupported(format));
        const int surface = GR_Surface_Create(3, 3, kNoSurface, format);
        GR_Surface_SetTarget(0, surface);
        draw_quad({1, 1, 2, 2}, kOpaqueRed);
        GR_Surface_ResetTarget();
        EXPECT_EQ(GR_Texture_ReadPixels(GR_Surface_GetPlatformTexture(surface), {1, 1, 1, 1}), expected);
    }
}

TEST_F(SurfacePixels, AMultisampledSurfaceSmoothsEdgesAndKeepsWhatIsWritten) {
    Graphics_SetAntialias(4);
    ASSERT_EQ(Graphics_GetAntialias(), 4);
    const int surface = GR_Surface_Create(4, 4);
    GR_Texture_WritePixels(TBitmap(4, 4, kOpaqueBlue).bytes(), GR_Surface_GetPlatformTexture(surface),
                           {0, 0, 4, 4});
    GR_Surface_SetTarget(0, surface);
    draw_quad({0, 0, 1.5f, 4}, kOpaqueRed);
    GR_Surface_ResetTarget();
    GR_Surface_Draw(surface, 0, 0);
    EXPECT_THAT(pixel(1, 1), IsColour(0xFF800080));
    EXPECT_EQ(pixel(3, 1), kOpaqueBlue);
}

TEST_F(SurfacePixels, ClearReachesEveryBoundTarget) {
    const int first = GR_Surface_Create(4, 4), second = GR_Surface_Create(4, 4);
    GR_Surface_SetTarget(0, first);
    GR_Surface_SetTarget(1, second);
    GR_D3D_Clear(kOpaqueBlue);
    Graphics_SetViewport({1, 0, 1, 1});
    GR_D3D_Clear(kOpaqueRed);
    GR_Surface_ResetTarget();
    for (const int surface : {first, second})
        EXPECT_THAT(GR_Surface_Screenshot_Part(surface, {0, 0, 2, 1})->pixels,
                    testing::ElementsAre(kOpaqueBlue, kOpaqueRed));
}

}  // namespace
}  // namespace skl::test
