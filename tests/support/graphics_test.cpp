#include "tests/support/graphics_test.h"

#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/graphics.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/graphics/view.h"

namespace skl::test {
namespace {

constexpr size_t kDrawsKept = 10000;

std::unique_ptr<GpuDevice> make_recorder(std::string&) {
    return std::make_unique<RecordingDevice>(kDrawsKept);
}

MATCHER_P2(IsNearColour, expected, tolerance, format("is near 0x%08X", expected)) {
    *result_listener << format("which is 0x%08X", arg);
    for (int channel = 0; channel < 4; ++channel) {
        if (std::abs(Pixel_Channel(arg, channel) - Pixel_Channel(expected, channel)) > tolerance)
            return false;
    }
    return true;
}

}  // namespace

testing::Matcher<uint32_t> IsColour(uint32_t expected, int tolerance) {
    return IsNearColour(expected, tolerance);
}

void draw_quad(const RectF& area, uint32_t colour, PlatformTexture* texture) {
    auto* vertex = VertexBuilder_Alloc<TexturedVertex>(Primitive::TriangleList, texture, 6);
    for (const int corner : {0, 1, 3, 3, 2, 0}) {
        const float u = corner & 1, v = corner >> 1;
        *vertex++ = {u, v, colour, u ? area.right : area.left, v ? area.bottom : area.top, g_View.depth};
    }
}

GraphicsTest::GraphicsTest(WindowKind window, GpuFactory factory, ScreenSize size) {
    Window_Create({.kind = window, .size = size});
    if (!GR_D3D_Init(std::move(factory), size.width, size.height, 0))
        throw std::runtime_error("there is no graphics device");
    g_DrawState = {};
    Start_Frame();
    GR_D3D_Clear(kOpaqueBlack);
    take_console();
}

GraphicsTest::~GraphicsTest() {
    Graphics_Shutdown();
    GR_Texture_FreeAll();
    Window_Destroy();
}

uint32_t GraphicsTest::pixel(int x, int y) { return Graphics_GetPixel(x, y); }

TBitmap GraphicsTest::screen() {
    TBitmap bitmap(Graphics_GetWindowWidth(), Graphics_GetWindowHeight());
    const Bytes pixels = GR_Screen_ReadPixels({0, 0, bitmap.width, bitmap.height});
    std::memcpy(bitmap.pixels.data(), pixels.data(), pixels.size());
    return bitmap;
}

RecordingTest::RecordingTest(ScreenSize size) : GraphicsTest(WindowKind::None, make_recorder, size) {}

RecordingDevice& RecordingTest::device() { return dynamic_cast<RecordingDevice&>(*Graphics_Device()); }

std::vector<RecordedDraw> RecordingTest::take_draws() {
    VertexBuilder_Flush();
    return device().take_draws();
}

PixelTest::PixelTest(ScreenSize size) : GraphicsTest(WindowKind::Offscreen, Gpu_CreateOpenGL, size) {}

}  // namespace skl::test
