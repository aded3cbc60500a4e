#include "runtime/debug/overlay/overlay.h"

#include "runtime/debug/overlay/debug_text.h"
#include "runtime/debug/overlay/tap_sequences.h"
#include "runtime/draw/text.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/timing_bars.h"
#include "runtime/graphics/vertex_format.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/frame.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"
#include "tests/support/event_test.h"

namespace skl::test {
namespace {

// A step takes one frame at 60 Hz, and the drawing half as long.
struct Overlay : EventTest {
    Overlay() {
        game.rooms.push_back({.name = "room"});
        game.header.room_order = {0};
        draws_kept = 100;
        const int worker = add_object({});
        on(worker, kEventStep, kStepNormal, [this](CInstance&) { clock.advance(16667); });
        on(worker, kEventDraw, kDrawNormal, [this](CInstance&) {
            for (int text = 0; text < texts; ++text) Text_Draw(0, 0, "");
            clock.advance(8333);
        });
        boot();
        g_World.room->CreateInstance(0, 0, worker);
        step();
    }

    std::vector<RecordedDraw> draws_of_a_frame() {
        gpu().take_draws();
        step();
        return gpu().take_draws();
    }

    void click(ScreenPoint point) {
        IO_OnMouseMove(point);
        IO_OnMouseButtonDown(kLeftButton, point);
        step();
        IO_OnMouseButtonUp(kLeftButton, point);
        step();
    }

    void follow(std::span<const TapStep> taps) {
        for (const TapStep tap : taps)
            click({(2 * tap.column + 1) * Window_GetClientWidth() / 20,
                   (2 * tap.row + 1) * Window_GetClientHeight() / 20});
    }

    const uint32_t& flags = g_Launch.debug_overlay_flags;
    int texts = 0;
};

TEST_F(Overlay, TheBarsShowWhereTheFrameWent) {
    const size_t plain = draws_of_a_frame().size();
    call("show_debug_overlay", true);
    const std::vector<RecordedDraw> draws = draws_of_a_frame();
    ASSERT_EQ(draws.size(), plain + 3);  // bars, ticks and text

    std::map<uint32_t, float> ends;  // in frames at 60 Hz
    for (const TexturedVertex& vertex : draws[plain].vertices<TexturedVertex>())
        ends[vertex.colour] = std::max(ends[vertex.colour], vertex.x * 4 / Debug_OverlaySize().width);
    EXPECT_NEAR(ends[kBarUpdate.colour], 1, 0.001);
    EXPECT_NEAR(ends[kBarDraw.colour], 1.5, 0.001);
    EXPECT_NEAR(ends[kBarTotal.colour], 1.5, 0.001);
    EXPECT_EQ(draws[plain + 1].vertex_count, 10);
    EXPECT_EQ(draws[plain + 2].vertex_count, 5 * 6 * std::ssize(std::string("40fps(0)(0)")));

    call("show_debug_overlay", false);
    EXPECT_EQ(draws_of_a_frame().size(), plain);
}

TEST_F(Overlay, TheRealFrameRateIsMeasuredUnseenAndWithMoreBarsThanFit) {
    texts = 2000;
    step();
    EXPECT_EQ(g_Frame.fps_real, 40);
}

TEST_F(Overlay, ThePanelsOfOtherModulesAreDrawnOnRequest) {
    const size_t plain = draws_of_a_frame().size();
    call("texturegroup_set_mode", false, true);
    EXPECT_GT(draws_of_a_frame().size(), plain);
    call("texturegroup_set_mode", false);
    EXPECT_EQ(draws_of_a_frame().size(), plain);
    call("audio_debug", true);
    EXPECT_GT(draws_of_a_frame().size(), plain);
}

TEST_F(Overlay, TapsOpenWorkAndCloseTheVersionPanel) {
    const std::span taps(kVersionPanelTaps);
    call("surface_resize", GR_Surface_Application().id, 3 * Window_GetClientWidth(), 500);
    follow(taps.first(3));
    click({Window_GetClientWidth() / 2, 0});  // astray
    follow(taps.subspan(3));
    EXPECT_EQ(flags, 0u);

    follow(taps.first(3));
    click({Window_GetClientWidth() * 2, 0});  // off the grid
    follow(taps.subspan(3));
    click({20, 20});
    EXPECT_EQ(flags, kOverlayVersionPanel);

    follow(kMenuTaps);
    for (const int y : {11, 26, 45}) click({73, y});
    EXPECT_EQ(flags, 0x1Bu);
    click({Debug_OverlaySize().width - 17, 95});
    EXPECT_EQ(flags, 0x12u);
}

TEST_F(Overlay, ATabMovesOnUnlessThePenIsAtAStop) {
    EXPECT_EQ(Debug_DrawText(1, 0, kDebugWhite, "\t\t"), 63);
    EXPECT_EQ(Debug_DrawText(65, 0, kDebugWhite, "\t"), 63);
    EXPECT_EQ(Debug_DrawTextOutlined(0, 0, kDebugBlack, kDebugWhite, "a\tb"), 64 + Debug_TextWidth("b") + 2);
}

}  // namespace
}  // namespace skl::test
