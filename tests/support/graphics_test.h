// Fixtures with graphics started and a frame open: on the recording device, to look at draw calls, or on real
// OpenGL without a display, to look at pixels. The view shows one unit to a pixel.
#pragma once

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/images/bitmap.h"
#include "runtime/platform/gpu/recording_device.h"
#include "runtime/platform/window.h"
#include "tests/support/core_test.h"

namespace skl::test {

// Packed colours, as pixel() gives them.
inline constexpr uint32_t kOpaqueBlack = 0xFF000000;
inline constexpr uint32_t kOpaqueWhite = 0xFFFFFFFF;
inline constexpr uint32_t kOpaqueRed = 0xFF0000FF;
inline constexpr uint32_t kOpaqueGreen = 0xFF00FF00;
inline constexpr uint32_t kOpaqueBlue = 0xFFFF0000;

// Every channel is within the tolerance.
testing::Matcher<uint32_t> IsColour(uint32_t expected, int tolerance = 1);

// Queues a rectangle of one colour, with the whole texture on it.
void draw_quad(const RectF& area, uint32_t colour, PlatformTexture* texture = nullptr);

class GraphicsTest : public CoreTest {
public:
    ~GraphicsTest() override;

    // Of the back buffer, which starts as opaque black.
    static uint32_t pixel(int x, int y);
    static TBitmap screen();

protected:
    GraphicsTest(WindowKind window, GpuFactory factory, ScreenSize size);
};

class RecordingTest : public GraphicsTest {
public:
    explicit RecordingTest(ScreenSize size = {640, 480});

    static RecordingDevice& device();

    // Draws the batch, and gives the draw calls since the last time.
    static std::vector<RecordedDraw> take_draws();

    // The same as the vertices of all those calls.
    template <typename Vertex = TexturedVertex>
    static std::vector<Vertex> take_vertices() {
        std::vector<Vertex> all;
        for (const RecordedDraw& draw : take_draws()) {
            EXPECT_EQ(draw.stride, Vertex::kFormat);
            for (const Vertex& vertex : draw.vertices<Vertex>()) all.push_back(vertex);
        }
        return all;
    }
};

class PixelTest : public GraphicsTest {
public:
    explicit PixelTest(ScreenSize size = {64, 64});
};

}  // namespace skl::test
