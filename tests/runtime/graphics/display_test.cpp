// Surfaces and their stack, changes of display mode, and the pacing of frames.
#include "runtime/graphics/display.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/transforms.h"
#include "runtime/platform/clock.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

using SurfaceStack = RecordingTest;
using DisplayMode = RecordingTest;

TEST_F(SurfaceStack, IdsAreNeverReusedAndResizingResetsTheFormat) {
    const int first = GR_Surface_Create(8, 8),
              second = GR_Surface_Create(8, 8, kNoSurface, SurfaceFormat::R16Float);
    GR_Surface_Free(first);
    EXPECT_EQ(GR_Surface_Create(8, 8, first), kNoSurface);
    EXPECT_EQ(GR_Surface_Create(8, 8), second + 1);
    ASSERT_TRUE(GR_Surface_Resize(second, 3, 5));
    EXPECT_EQ(GR_Surface_GetHeight(second), 5);
    EXPECT_EQ(GR_Surface_GetFormat(second), SurfaceFormat::Rgba8Unorm);

    GR_Surface_Application().id = second;
    GR_Surface_Free(second);
    EXPECT_TRUE(GR_Surface_Exists(second));
}

TEST_F(SurfaceStack, ResettingBringsBackTargetViewportAndView) {
    Graphics_SetViewport({10, 20, 30, 40});
    Graphics_SetViewArea({1, 2, 300, 200, 45});
    const Matrices before = Graphics_GetMatrices();
    const int surface = GR_Surface_Create(8, 4);
    draw_quad({}, 0);
    GR_Surface_SetTarget(0, surface);
    GR_Surface_SetTarget(0, surface);
    GR_Surface_ResetTarget();
    draw_quad({}, 0);
    EXPECT_THAT(error_of([&] { GR_Surface_Resize(surface, 1, 1); }), StartsWith("Surface in use"));
    GR_Surface_Free(surface);  // pops the stack
    draw_quad({}, 0);

    const auto draws = take_draws();
    ASSERT_EQ(draws.size(), 3u);
    EXPECT_EQ(draws[1].viewport, (PixelRect{0, 0, 8, 4}));
    EXPECT_NE(draws[1].targets, draws[0].targets);
    EXPECT_EQ(draws[2].targets, draws[0].targets);
    EXPECT_EQ(draws[2].viewport, draws[0].viewport);
    EXPECT_EQ(Graphics_GetMatrices(), before);
    EXPECT_THAT(error_of(GR_Surface_ResetTarget), StartsWith("Unbalanced surface stack."));
}

TEST_F(SurfaceStack, ARefusedTargetLeavesTheStackAsItWas) {
    for (int i = 0; i < 8; ++i) GR_Surface_SetTarget(0, GR_Surface_Create(1, 1));
    EXPECT_THAT(error_of([] { GR_Surface_SetTarget(0, GR_Surface_Create(1, 1)); }),
                StartsWith("surface stack is full"));
    EXPECT_THAT(error_of([] { GR_Surface_SetTarget(0, 99); }), HasSubstr("does not exist"));
    EXPECT_EQ(GR_Surface_StackDepth(), 8);
    while (GR_Surface_StackDepth() < 17) GR_Surface_SetTarget(0, GR_Surface_GetTarget());
    EXPECT_THAT(error_of([] { GR_Surface_SetTarget(1, 0); }), StartsWith("Surface stack is full"));
}

TEST_F(SurfaceStack, AFurtherTargetOverARepeatedOneIsUndoneAlone) {
    const int first = GR_Surface_Create(8, 8), second = GR_Surface_Create(8, 8);
    GR_Surface_SetTarget(0, first);
    GR_Surface_SetTarget(0, first);
    GR_Surface_SetTarget(1, second);
    GR_Surface_ResetTarget();
    EXPECT_EQ(GR_D3D_GetRenderTarget(0), GR_Surface_GetPlatformTexture(first));
    EXPECT_EQ(GR_D3D_GetRenderTarget(1), nullptr);
}

TEST_F(DisplayMode, ANewSizeIsAppliedWhenTheCountdownEndsAndOnlyTheApplicationSurfaceStays) {
    End_Frame(true);
    const int surface = GR_Surface_Application().id = GR_Surface_Create(8, 8);
    const PlatformTexture* texture = GR_Surface_GetPlatformTexture(surface);
    const int other = GR_Surface_Create(8, 8);
    GR_Surface_SetTarget(0, surface);
    Window_SetSize(800, 400);
    while (Window_DisplayChangeCountdown() > 1) Graphics_StepDisplayChange();
    Start_Frame();
    End_Frame(true);
    EXPECT_EQ(device().counts.presents, 1);
    EXPECT_TRUE(GR_Surface_Exists(other));

    Graphics_StepDisplayChange();
    EXPECT_FALSE(GR_Surface_Exists(other));
    EXPECT_EQ(GR_Surface_Application().id, surface);
    EXPECT_EQ(GR_Surface_GetPlatformTexture(surface), texture);
    EXPECT_EQ(GR_Surface_StackDepth(), 0);
    EXPECT_EQ(GR_D3D_GetBackBufferTexture()->width, 800);
    EXPECT_EQ(Graphics_GetScreenSize(), (PixelSize{800, 400}));
    EXPECT_FALSE(Window_GetRequestedSize());
}

TEST_F(DisplayMode, FullScreenFillsTheMonitorAndLetterboxesTheGame) {
    const auto switch_to = [](bool fullscreen) {
        Window_SetFullscreen(fullscreen);
        while (Window_DisplayChangeCountdown() > 0) Graphics_StepDisplayChange();
    };
    switch_to(true);
    GR_Surface_Application() = {.width = 400, .height = 300};
    EXPECT_EQ(Graphics_GetAppSurfaceRect(), (PixelRect{0, 0, 1920, 1080}));
    g_Display.keep_aspect_ratio = true;
    EXPECT_EQ(Graphics_GetAppSurfaceRect(), (PixelRect{240, 0, 1440, 1080}));
    g_Display.back_buffer = g_Display.display = {800, 600};  // as if it came from another
    Graphics_StepDisplayChange();
    EXPECT_EQ(g_Display.back_buffer, (PixelSize{1920, 1080}));
    switch_to(false);
    EXPECT_EQ(g_Display.back_buffer, (PixelSize{640, 480}));
}

TEST_F(DisplayMode, ATurnedViewCullsByItsBoundingBox) {
    Graphics_UpdateViewBounds({10, 20, 100, 50, 0.0005f});
    EXPECT_FLOAT_EQ(g_View.bounds.left, 9.001f);
    Graphics_UpdateViewBounds({10, 20, 100, 50, 90});
    EXPECT_NEAR(g_View.bounds.left, 35, 1e-3);
    EXPECT_NEAR(g_View.bounds.bottom, 95, 1e-3);
}

TEST_F(DisplayMode, ALostDeviceIsReplacedAndToldAllStatesAgain) {
    Graphics_SetBlendMode(BlendMode::Add);
    const int surface = GR_Surface_Create(8, 8);
    const int application = GR_Surface_Create(8, 4);
    GR_Surface_Application() = {.id = application, .width = 8, .height = 4};
    device().behaviour.lost = true;
    End_Frame(true);
    EXPECT_FALSE(device().behaviour.lost);
    EXPECT_FALSE(GR_Surface_Exists(surface) || GR_Surface_Exists(application));
    EXPECT_EQ(GR_Surface_Get(GR_Surface_Application().id)->height, 4);
    Start_Frame();
    draw_quad({}, 0);
    const RecordedDraw draw = take_draws().at(0);
    EXPECT_EQ(draw.blend.destination, BlendFactor::One);
    EXPECT_TRUE(draw.targets[0] && draw.textures[0]);
    EXPECT_FALSE(draw.vertex_constants[0].empty());
}

struct Pacing : RecordingTest {
    Pacing() {
        Timing_SetClock(&clock);
        Vsync_State().blanks_per_frame = 1;
    }
    ~Pacing() override { Timing_SetClock(nullptr); }

    // How long they took.
    int64_t run_frames(int count, int64_t work = 0) {
        const int64_t start = clock.microseconds();
        for (int i = 0; i < count; ++i) {
            Start_Frame();
            clock.advance(work);
            End_Frame(true);
        }
        return clock.microseconds() - start;
    }

    ManualClock clock;
};

TEST_F(Pacing, FramesKeepTheirCadenceAndLateOnesDoNotWait) {
    run_frames(5, 2000);
    EXPECT_EQ(run_frames(60, 2000), 60 * 16666);
    EXPECT_EQ(device().swap_interval, 1);
    EXPECT_EQ(run_frames(2, 30000), 60000);

    Vsync_State().blanks_per_frame = 0;
    for (const bool enabled : {true, false}) {
        Graphics_SetVSync(enabled);
        EXPECT_EQ(run_frames(3), 0);
        EXPECT_EQ(device().swap_interval, enabled);
    }
}

TEST_F(Pacing, TenLongWaitsFallBackToSleepUntilTheModeChanges) {
    Vsync_State().target_fps = 20;
    device().behaviour.vertical_blank_wait_us = 20000;
    run_frames(9);
    EXPECT_FALSE(Vsync_State().paced_by_sleep());
    run_frames(1);
    EXPECT_EQ(take_console(), "Vsync wait times out of bounds - reverting to sleep based timing\n");
    EXPECT_EQ(run_frames(1), 0);
    Graphics_SwitchDisplayMode();
    EXPECT_FALSE(Vsync_State().paced_by_sleep());
}

}  // namespace
}  // namespace skl::test
