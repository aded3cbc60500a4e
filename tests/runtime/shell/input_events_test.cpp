// Input as the events of a running game.
#include "runtime/base/numeric.h"
#include "runtime/graphics/vertex_format.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/storage/ds/map.h"
#include "runtime/world/world.h"
#include "tests/runtime/shell/shell_test.h"
#include "tests/support/virtual_pad.h"

namespace skl::test {
namespace {

using testing::ElementsAre;

class InputEvents : public ShellTest {
protected:
    // The instance covers the top-left 16 by 16 pixels.
    void boot_with_mask() {
        boot();
        step();
        (*World_ActiveInstances().begin())
            ->SetSpriteIndex(to_int(call("sprite_create_from_surface", call("surface_create", 16, 16), 0, 0,
                                         16, 16, false, false, 0, 0)
                                        .number()));
    }

    std::vector<std::string> next_step() {
        log.clear();
        step();
        return take_log();
    }
};

TEST_F(InputEvents, KeysRunTheirOwnEventsAndThenAnyOrNone) {
    for (const int type : {kEventKeyboard, kEventKeyPress, kEventKeyRelease})
        log_events(type, {0, 1, vk::comma});
    boot();
    EXPECT_THAT(next_step(), ElementsAre("5,0", "9,0", "10,0"));
    press(vk::comma);
    release(vk::comma);
    EXPECT_THAT(next_step(), ElementsAre("5,188", "9,188", "10,188", "5,1", "9,1", "10,1"));
}

TEST_F(InputEvents, LocalMouseEventsNeedThePointerOnTheInstance) {
    log_events(kEventMouse, {0, 3, 4, 7, 10, 11, 12, 13, 50, 53, 54, 56, 60, 61});
    boot_with_mask();
    IO_OnMouseMove({100, 100});
    step();
    IO_OnMouseMove({5, 5});
    EXPECT_THAT(next_step(), ElementsAre("6,3", "6,10"));
    IO_OnMouseButtonDown(kLeftButton, {});
    IO_OnMouseButtonDown(kRightButton, {});
    EXPECT_THAT(next_step(), ElementsAre("6,4", "6,12", "6,53", "6,12", "6,54", "6,0", "6,50"));
    IO_OnMouseMove({100, 100});
    IO_OnMouseButtonUp(kLeftButton, {});
    IO_OnWheelDown();
    EXPECT_THAT(next_step(), ElementsAre("6,13", "6,56", "6,11", "6,61"));

    IO_OnWheelUp();
    EXPECT_THAT(next_step(), ElementsAre("6,60"));
    IO_OnWheelDown();
    Window_Visible = false;
    EXPECT_THAT(next_step(), testing::IsEmpty());
}

TEST_F(InputEvents, ATapReachesTheInstanceUnderItAndThenEverybody) {
    on(kEventGesture, 0,
       [&] { log.push_back(RValue_ToText(DS_Map_Get(g_World.event_data)->FindValue("posX"))); });
    log_events(kEventGesture, {64});
    boot_with_mask();
    for (const int x : {7, 300}) {
        IO_OnTouch(1, true, {x, 5});
        step();
        IO_OnTouch(1, false, {x, 5});
        step(10);
    }
    EXPECT_THAT(log, ElementsAre("7", "13,64", "13,64"));
}

TEST_F(InputEvents, JoysticksRunTheEventsOfTheirSticksAndHeldButtons) {
    setup.system_pads = true;
    log_events(kEventMouse, {16, 17, 18, 19, 21, 22, 28, 31, 32, 33, 34, 36, 37, 43});
    boot();
    if (!Pads_List().empty()) GTEST_SKIP() << "a real controller is attached";
    VirtualPad first(true), second(true);
    EXPECT_THAT(next_step(), testing::IsEmpty());
    first.axis(SDL_CONTROLLER_AXIS_LEFTX, -32768);
    first.axis(SDL_CONTROLLER_AXIS_LEFTY, 32767);
    first.button(1, true);
    second.axis(SDL_CONTROLLER_AXIS_LEFTX, 32767);
    second.axis(SDL_CONTROLLER_AXIS_LEFTY, -32768);
    second.button(7, true);
    step();  // SDL hands the changes over at the end of this one
    EXPECT_THAT(next_step(), ElementsAre("6,16", "6,19", "6,22", "6,32", "6,33", "6,43"));
}

TEST_F(InputEvents, AFakePadIsAnnouncedAndRead) {
    log_events(kEventOther, {75});
    boot();
    step();
    FakePad pad;
    pad.press(gp::start);
    pad.tilt(gp::axislv, -1);
    EXPECT_THAT(next_step(), ElementsAre("7,75"));
    EXPECT_TRUE(Gamepad_CheckPressed(0, gp::start));
    EXPECT_EQ(Gamepad_Axis(0, gp::axislv), -1);
}

TEST_F(InputEvents, VisibleVirtualKeysAreScaledFromTheGuiToTheWindow) {
    draws_kept = 1;
    boot();
    call("display_set_gui_size", 320, 240);
    call("virtual_key_show", call("virtual_key_add", 10, 20, 30, 40, int{vk::space}));
    step();
    const TexturedVertex corner = gpu().take_draws().at(0).vertices<TexturedVertex>().at(2);
    EXPECT_EQ(std::pair(corner.x, corner.y), std::pair(80.0f, 120.0f));
}

}  // namespace
}  // namespace skl::test
