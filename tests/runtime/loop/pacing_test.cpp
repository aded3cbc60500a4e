// How long frames take, on a clock that moves only when it is slept on.
#include "runtime/data/launch_options.h"
#include "runtime/graphics/present.h"
#include "runtime/loop/frame.h"
#include "runtime/platform/events.h"
#include "runtime/world/time/game_speed.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

class Pacing : public SceneTest {
public:
    void SetUp() override {
        on(worker, kEventStep, kStepNormal, [&](CInstance&, CInstance&) { clock.advance(work); });
        boot();
        create(worker);
        g_Frame.pacing_enabled = true;
    }

    // In microseconds, once the pace has settled.
    int64_t frame_time(double fps) {
        constexpr int kFrames = 100;
        GameSpeed_SetFPS(fps);
        for (int i = 0; i < 5; ++i) Run_Frame();
        const int64_t start = clock.microseconds();
        for (int i = 0; i < kFrames; ++i) Run_Frame();
        return (clock.microseconds() - start) / kFrames;
    }

    const int worker = add_object({});
    int64_t work = 2000;
};

TEST_F(Pacing, BySleepAFrameLastsItsBudgetOrItsWork) {
    Vsync_State().sleep_timing = true;
    EXPECT_EQ(frame_time(60), 16666);
    EXPECT_EQ(g_World.delta_time, 16666);
    EXPECT_NEAR(g_Frame.fps, 60, 1);
    EXPECT_EQ(g_Frame.fps_real, 500);
    EXPECT_EQ(frame_time(0.6), 1000000);
    EXPECT_EQ(frame_time(0), work);
    work = 30000;
    EXPECT_EQ(frame_time(60), work);
}

TEST_F(Pacing, WithoutALimitTheFirstFrameIsNoLongerThanTheOthers) {
    frame_time(60);
    GameSpeed_SetFPS(0);
    Run_Frame();
    EXPECT_GE(GameSpeed_GetFPS(), 30);
}

TEST_F(Pacing, WakingLateDoesNotSlowTheGame) {
    struct LateClock final : Clock {
        explicit LateClock(Clock& punctual) : punctual(punctual) {}
        int64_t microseconds() override { return punctual.microseconds(); }
        void sleep(int64_t microseconds, bool precise) override {
            punctual.sleep(microseconds + 900, precise);
        }
        Clock& punctual;
    } late(clock);
    Vsync_State().sleep_timing = true;
    Timing_SetClock(&late);
    EXPECT_EQ(frame_time(60), 16666);
    Timing_SetClock(&clock);
}

TEST_F(Pacing, APressDuringTheWaitIsSeenByTheStepAfterIt) {
    Vsync_State().sleep_timing = true;
    frame_time(60);
    Events_InjectKey('K', true);  // stays queued until the next pump
    Run_Frame();
    EXPECT_EQ(call("keyboard_check_pressed", int{'K'}), RValue(true));
}

TEST_F(Pacing, AHiddenWallpaperSleepsThoughTheDisplayPacesTheGame) {
    g_Launch.wallpaper = true;
    g_Frame.wallpaper.windows_in_front = [] {
        return std::vector<DesktopWindow>{{{-9999, -9999, 9999, 9999}}};
    };
    g_Frame.wallpaper.occluded = true;
    EXPECT_EQ(frame_time(60), 16666);
}

TEST_F(Pacing, TheGameKeepsItsSpeedWhenThePresentDoesNotBlock) {
    for (const double fps : {60, 30, 50, 10}) EXPECT_NEAR(frame_time(fps), 1e6 / fps, 100) << fps;
}

TEST_F(Pacing, TheDisplayPacesOnlyRatesNearAFractionOfItsOwn) {
    for (const auto& [fps, blanks] : {std::pair{60, 1}, {30, 2}, {50, 0}, {10, 0}}) {
        GameSpeed_SetFPS(fps);
        Vsync_State().sleep_fallback = false;
        Run_Frame();
        EXPECT_EQ(Vsync_State().blanks_per_frame, blanks) << fps;
    }
}

TEST_F(Pacing, ADisplayOfAnotherRateNeitherTearsNorSlowsTheGame) {
    Graphics_SetVSync(true);
    gpu().behaviour.blank_period_us = 16667;
    for (const int fps : {50, 45, 25, 75, 100}) {
        work = 300000 / fps;
        EXPECT_NEAR(frame_time(fps), 1e6 / fps, 100) << fps;
        EXPECT_EQ(gpu().swap_interval, 1) << fps;
    }
}

TEST_F(Pacing, AGameThatCannotKeepUpWithASlowDisplayIsSeenAllTheSame) {
    Graphics_SetVSync(true);
    gpu().behaviour.blank_period_us = 20000;
    work = 18000;
    const int64_t before = gpu().counts.presents;
    frame_time(60);
    EXPECT_GT(gpu().counts.presents - before, 50);
}

TEST_F(Pacing, AnOverrideReplacesTheStep) {
    g_Frame.pacing_enabled = false;
    g_Frame.step_override = [] {
        Run_Update();
        Run_Update();
    };
    EXPECT_EQ(frame_time(60), 2 * work);
}

TEST(Wallpaper, IsOccludedOnlyWhenOpaqueWindowsHideAllThatIsOnADisplay) {
    const ScreenRect window{-50, 0, 200, 100};
    const std::vector<ScreenRect> displays = {{0, 0, 100, 100}, {100, 0, 200, 50}};
    std::vector<DesktopWindow> in_front = {
        {{0, 0, 60, 100}}, {{50, 0, 200, 50}}, {{60, 50, 100, 100}, false}};
    EXPECT_FALSE(Wallpaper_IsOccluded(window, displays, in_front));
    in_front.back().opaque = true;
    EXPECT_TRUE(Wallpaper_IsOccluded(window, displays, in_front));
    EXPECT_FALSE(Wallpaper_IsOccluded(window, {}, in_front));
}

TEST_F(Pacing, AHiddenWallpaperRestsAndLooksAgainSooner) {
    WallpaperState state{.windows_in_front = [] {
        return std::vector<DesktopWindow>{{{-9999, -9999, 9999, 9999}}};
    }};
    const auto frames_until = [&](bool skipped) {
        int frames = 1;
        while (Wallpaper_SkipFrame(state) != skipped && frames < 100) ++frames;
        return frames;
    };
    EXPECT_EQ(frames_until(true), 60);
    state.windows_in_front = Wallpaper_WindowsInFront;
    EXPECT_EQ(frames_until(false), 10);
}

}  // namespace
}  // namespace skl::test
