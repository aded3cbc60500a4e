// What the OpenGL back end puts off or splits up for speed must not show in the pixels.
#include "runtime/graphics/surface_draw.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

using Shortcuts = PixelTest;

constexpr int kSide = 64;
constexpr uint32_t kRed = 0x0000FF, kGreen = 0x00FF00, kOpaque = 0xFF000000;

void paint(const RValue& surface, uint32_t colour) {
    call("surface_set_target", surface);
    call("draw_clear", colour);
    call("surface_reset_target");
}

TEST_F(Shortcuts, ACopyThatWasPutOffShowsTheSourceAsItWas) {
    const RValue surface = call("surface_create", kSide, kSide);
    paint(surface, kRed);
    ASSERT_TRUE(GR_Surface_TryCopyToBackBuffer(RValue_ToInt32(surface)));
    paint(surface, kGreen);
    EXPECT_EQ(pixel(5, 5), kOpaque | kRed);

    ASSERT_TRUE(GR_Surface_TryCopyToBackBuffer(RValue_ToInt32(surface)));
    call("surface_free", surface);
    EXPECT_EQ(pixel(5, 5), kOpaque | kGreen);
}

TEST_F(Shortcuts, EveryQuadOfALongBatchIsDrawnOnce) {
    call("draw_set_alpha", 0.5);
    for (int i = 0; i < kSide * kSide; ++i) {
        const int x = i % kSide, y = i / kSide;
        call("draw_rectangle_colour", x, y, x, y, kRed, kRed, kRed, kRed, false);
    }
    const TBitmap image = screen();
    for (int i = 0; i < kSide * kSide; ++i) ASSERT_NEAR(image.at(i % kSide, i / kSide) & kRed, 127, 1) << i;
}

}  // namespace
}  // namespace skl::test
