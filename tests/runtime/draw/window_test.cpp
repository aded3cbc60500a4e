// The window and display built-ins in the running engine, on the imaginary display of 1920 by 1080.
#include "runtime/graphics/display_state.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/surface.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

class WindowBuiltins : public SceneTest {
protected:
    WindowBuiltins() {
        boot();
        settle();
    }

    // Runs the frames that a change of the display takes.
    void settle() {
        ASSERT_TRUE(step_until([] { return Window_DisplayChangeCountdown() == 0; }, 20));
        step();
    }
};

TEST_F(WindowBuiltins, SettingsReadBack) {
    call("window_set_rectangle", 30, 40, 320, 200);
    call("window_set_size", 0, 100);
    call("window_set_color", 0x7F123456);
    call("window_set_caption", "Marrowfang");
    call("window_set_cursor", -1);
    call("window_set_showborder", false);
    call("window_set_visible", false);
    call("window_mouse_set", 5, 6);
    call("display_set_timing_method", 0);
    call("display_set_timing_method", 5);
    call("display_set_sleep_margin", 4);
    expect_results(
        {{"window_get_x", {}, 30},
         {"window_get_y", {}, 40},
         {"window_get_width", {}, 320},
         {"window_get_height", {}, 200},
         {"window_get_colour", {}, 0x123456},
         {"window_get_caption", {}, "Marrowfang"},
         {"window_get_cursor", {}, -1},
         {"window_get_showborder", {}, 0},
         {"window_get_visible", {}, 1},
         {"window_mouse_get_x", {}, 5},
         {"display_mouse_get_y", {}, 46},
         {"display_get_timing_method", {}, 0},
         {"display_get_sleep_margin", {}, 4},
         {"window_get_visible_rects", {-9, 5, 9, 2000}, array_of(0, 5, 9, 1080, 0, 0, 1920, 1080)}});
    call("window_center");
    expect_results({{"window_get_x", {}, 800}, {"window_get_y", {}, 440}});
}

TEST_F(WindowBuiltins, LimitsAndPositionsApplyToTheirOwnAxis) {
    call("window_set_min_width", 200);
    call("window_set_min_height", 100);
    call("window_set_rectangle", 0, 0, 10, 20);
    expect_results({{"window_get_width", {}, 200}, {"window_get_height", {}, 100}});
    call("window_set_max_width", 500);
    call("window_set_max_height", 300);
    call("window_set_rectangle", 0, 0, 900, 800);
    call("window_set_position", 30, 40);
    call("display_mouse_set", 35, 47);
    expect_results({{"window_get_width", {}, 500},
                    {"window_get_height", {}, 300},
                    {"window_get_x", {}, 30},
                    {"window_get_y", {}, 40},
                    {"window_mouse_get_x", {}, 5},
                    {"window_mouse_get_y", {}, 7},
                    {"display_mouse_get_x", {}, 35},
                    {"display_get_width", {}, 1920},
                    {"display_get_frequency", {}, 60},
                    {"window_set_colour", {0x123456}, kUndefined},
                    {"window_get_color", {}, 0x123456}});
}

TEST_F(WindowBuiltins, NativeLibrariesGetTheDeviceAndTheWindow) {
    ASSERT_TRUE(Graphics_Device());
    expect_results({{"window_device", {}, RValue::pointer(Graphics_Device())},
                    {"window_handle", {}, RValue::pointer(nullptr)}});  // none on an imaginary display
}

TEST_F(WindowBuiltins, TheClipboardKeepsTheLatestText) {
    expect_results({{"clipboard_set_text", {"copied"}, kUndefined},
                    {"clipboard_has_text", {}, 1},
                    {"clipboard_get_text", {}, "copied"},
                    {"clipboard_set_text", {""}, kUndefined},
                    {"clipboard_has_text", {}, 0}});
}

TEST_F(WindowBuiltins, ASizeSetInFullScreenWaitsForTheReturn) {
    call("window_set_fullscreen", true);
    settle();
    call("window_set_size", 800, 600);
    settle();
    EXPECT_EQ(Graphics_GetWindowWidth(), 1920);
    expect_results({{"window_get_fullscreen", {}, 1}, {"display_get_height", {}, 1080}});

    call("window_set_fullscreen", false);
    settle();
    EXPECT_EQ(Graphics_GetWindowWidth(), 800);
    expect_results({{"window_get_height", {}, 600}});
}

TEST_F(WindowBuiltins, OtherAntialiasingLosesTheSurfacesButTheApplicationSurfaceReturnsAtItsRequestedSize) {
    const RValue surface = call("surface_create", 8, 8);
    call("surface_resize", GR_Surface_Application().id, 1248, 720);
    step();
    call("display_reset", 4, true);
    settle();
    const int application = GR_Surface_Application().id;
    expect_results({{"surface_exists", {surface}, 0},
                    {"surface_exists", {application}, 1},
                    {"surface_get_width", {application}, 1248},
                    {"surface_get_height", {application}, 720}});
    EXPECT_TRUE(Vsync_State().enabled);
    call("display_reset", 0);
    EXPECT_FALSE(Vsync_State().enabled);
}

}  // namespace
}  // namespace skl::test
