#include <SDL.h>

#include "runtime/core/values/variables.h"
#include "runtime/graphics/display_state.h"
#include "runtime/input/virtual_keys.h"
#include "tests/runtime/input/input_test.h"
#include "tests/support/fake_devices.h"

namespace skl::test {
namespace {

using KeyboardMouse = InputTest;

constexpr Switch kUp{};
constexpr Switch kHeld{.down = true};
constexpr Switch kJustPressed{.down = true, .pressed = true};
constexpr Switch kJustReleased{.released = true};

Switch key(int code) { return IO_Frame().keyboard.keys[code]; }
RValue variable(const char* name) { return BuiltinVar_Read(nullptr, BuiltinVar_FindByName(name)); }
void assign(const char* name, RValue value) {
    BuiltinVar_Write(nullptr, BuiltinVar_FindByName(name), kNoIndex, value);
}

TEST_F(KeyboardMouse, EdgesLastOneFrameAndRepeatsMakeNone) {
    IO_OnKeyDown('A');
    EXPECT_EQ(key('A'), kUp);
    frame();
    EXPECT_EQ(key('A'), kJustPressed);
    IO_OnKeyDown('A', true);
    frame();
    EXPECT_EQ(key('A'), kHeld);
    IO_OnKeyUp('A');
    frame();
    EXPECT_EQ(key('A'), kJustReleased);
    frame();
    EXPECT_EQ(key('A'), kUp);
}

TEST_F(KeyboardMouse, BetweenTwoFramesATapIsKeptButAClickIsOnlyReleased) {
    IO_OnKeyDown('A');
    IO_OnKeyUp('A');
    IO_OnMouseButtonDown(kRightButton, {});
    IO_OnMouseButtonUp(kRightButton, {});
    frame();
    EXPECT_EQ(key('A'), (Switch{.released = true, .pressed = true}));
    EXPECT_EQ(IO_Frame().mice[0].buttons[1], kJustReleased);
    EXPECT_EQ(variable("mouse_lastbutton"), RValue(2));
}

TEST_F(KeyboardMouse, TheCurrentKeyFallsBackToThePreviousOne) {
    IO_OnKeyDown('A');
    IO_OnKeyDown('B');
    IO_OnKeyDown('B', true);
    IO_OnKeyUp('B');
    frame();
    EXPECT_EQ(variable("keyboard_key"), RValue(int{'A'}));
    EXPECT_EQ(variable("keyboard_lastkey"), RValue(int{'B'}));
    assign("keyboard_key", 300);
    EXPECT_EQ(IO_GetCurrentKey(), 'A');
    IO_OnKeyUp('A');
    frame();
    EXPECT_EQ(IO_GetCurrentKey(), 0);
}

TEST_F(KeyboardMouse, ScriptChecksKnowAnyAndNone) {
    EXPECT_EQ(call("keyboard_check", int{vk::nokey}), RValue(1));
    call("keyboard_key_press", int{vk::space});
    IO_OnMouseButtonDown(5, {});
    frame();
    for (const auto& [name, code, expected] :
         std::vector<std::tuple<const char*, int, int>>{{"keyboard_check", vk::nokey, 0},
                                                        {"keyboard_check", vk::anykey, 1},
                                                        {"keyboard_check", 300, 0},
                                                        {"keyboard_check", -5, 0},
                                                        {"keyboard_check_direct", vk::space, 1},
                                                        {"keyboard_check_direct", 0, 0},
                                                        {"keyboard_check_released", vk::nokey, 1},
                                                        {"mouse_check_button", kAnyButton, 1},
                                                        {"mouse_check_button", kNoButton, 0},
                                                        {"mouse_check_button", 6, 0}}) {
        EXPECT_EQ(call(name, code), RValue(expected)) << name << ' ' << code;
    }
    call("mouse_clear", -1);
    call("keyboard_clear", int{vk::space});
    frame();
    EXPECT_FALSE(IO_MouseButtonDown(5, 0));
    EXPECT_FALSE(IO_KeyDown(vk::space));
}

TEST_F(KeyboardMouse, ScriptsSeePressesReleasesAndTheWheel) {
    const auto expect = [](int button_down, int button_up, int wheel_up, int wheel_down, int key_up) {
        frame();
        expect_results({{"mouse_check_button_pressed", {3}, button_down},
                        {"mouse_check_button_released", {3}, button_up},
                        {"mouse_check_button_pressed", {1}, 0},
                        {"mouse_wheel_up", {}, wheel_up},
                        {"mouse_wheel_down", {}, wheel_down},
                        {"keyboard_check_released", {int{vk::space}}, key_up}});
    };
    call("keyboard_key_press", int{vk::space});
    IO_OnMouseButtonDown(3, {});
    IO_OnWheelUp();
    expect(1, 0, 1, 0, 0);
    EXPECT_EQ(array_of(call("device_mouse_check_button", 0, 3), call("device_mouse_check_button", 1, 3)),
              array_of(1, 0));
    call("keyboard_key_release", int{vk::space});
    IO_OnMouseButtonUp(3, {});
    IO_OnWheelDown();
    expect(0, 1, 0, 1, 1);
    EXPECT_EQ(call("device_mouse_check_button_released", 0, 3), 1);

    call("keyboard_key_press", int{vk::space});
    IO_OnMouseButtonDown(3, {});
    call("io_clear");
    frame();
    expect_results({{"keyboard_check", {int{vk::anykey}}, 0}, {"mouse_check_button", {kAnyButton}, 0}});
}

TEST_F(KeyboardMouse, TheKeyMapAndNumLockReadBack) {
    expect_results({{"keyboard_set_map", {65, 66}, kUndefined},
                    {"keyboard_get_map", {65}, 66},
                    {"keyboard_get_map", {66}, 66},
                    {"keyboard_get_map", {-7}, -7},
                    {"keyboard_unset_map", {}, kUndefined},
                    {"keyboard_get_map", {65}, 65}});
    for (const bool on : {true, false}) {
        call("keyboard_set_numlock", on);
        frame();
        EXPECT_EQ(call("keyboard_get_numlock"), on);
    }
}

TEST_F(KeyboardMouse, KeysMappedOutOfRangeAreDropped) {
    call("keyboard_set_map", 65, -7);
    call("keyboard_set_map", 66, 256);
    call("keyboard_set_map", 67, int{vk::left});
    for (const int code : {65, 66}) IO_OnKeyDown(code);
    frame();
    EXPECT_FALSE(Interaction_KeyboardCheck(vk::anykey));
    IO_OnKeyDown(67);
    frame();
    EXPECT_TRUE(IO_KeyDown(vk::left));
}

TEST_F(KeyboardMouse, TypedTextKeepsTheLatestCharacters) {
    for (const char32_t character : std::u32string(U"\ba\r世x\b")) IO_OnChar(character);
    frame();
    EXPECT_EQ(variable("keyboard_string"), RValue("a世"));

    assign("keyboard_string", "b" + std::string(2000, 'c'));
    IO_OnChar('d');
    frame();
    EXPECT_EQ(IO_GetKeyboardString(), std::string(kLongestTypedText - 1, 'c') + "d");

    assign("keyboard_lastchar", "界x");
    EXPECT_EQ(variable("keyboard_lastchar"), RValue("界"));
}

TEST_F(KeyboardMouse, SdlKeysBecomeKeyCodes) {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    const auto send = [](SDL_Scancode scancode, bool down) {
        SDL_Event event{down ? SDL_KEYDOWN : SDL_KEYUP};
        event.key.keysym.scancode = scancode;
        SDL_PushEvent(&event);
    };
    for (const auto scancode :
         {SDL_SCANCODE_KP_4, SDL_SCANCODE_RCTRL, SDL_SCANCODE_LSHIFT, SDL_SCANCODE_RSHIFT,
          SDL_SCANCODE_RETURN, SDL_SCANCODE_LALT, SDL_SCANCODE_F4}) {
        send(scancode, true);
    }
    frame();
    std::vector<int> held;
    for (int code = 0; code < kKeyCount; ++code) {
        if (IO_KeyDown(code)) held.push_back(code);
    }
    EXPECT_THAT(held, testing::ElementsAre(13, 16, 17, 18, 100, 160, 161, 163, 164));
    EXPECT_EQ(IO_GetLastChar(), U'\r');

    send(SDL_SCANCODE_LSHIFT, false);
    frame();
    EXPECT_EQ(key(vk::lshift), kJustReleased);
    EXPECT_EQ(key(vk::shift), kHeld);
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

TEST_F(KeyboardMouse, LosingTheFocusLetsGoOfEverything) {
    FakePad pad;
    const auto hold = [&](float tilt) {
        pad.tilt(gp::axislh, tilt);
        frame();
    };
    const auto held = [] { return std::pair(Gamepad_Axis(0, gp::axislh), Gamepad_Check(0, gp::face1)); };
    IO_OnKeyDown('A');
    pad.press(gp::face1);
    hold(0.9f);
    EXPECT_EQ(held(), std::pair(0.9f, true));

    MainWindow_Listener().on_activation(false);
    frame();
    PauseEvent_Tick();
    EXPECT_EQ(key('A'), kUp);
    EXPECT_EQ(call("os_is_paused"), RValue(1));
    EXPECT_EQ(held(), std::pair(0.0f, false));
    hold(-1);
    EXPECT_EQ(held().first, 0) << "moved, but not for this window";

    MainWindow_Listener().on_activation(true);
    hold(-0.95f);
    EXPECT_EQ(held(), std::pair(0.0f, false));
    hold(0.5f);
    EXPECT_EQ(held(), std::pair(0.5f, false));
    pad.release(gp::face1);
    frame();
    pad.press(gp::face1);
    frame();
    EXPECT_TRUE(Gamepad_CheckPressed(0, gp::face1));
}

TEST_F(KeyboardMouse, TheMousePointsIntoAStretchedPicture) {
    const ScopedValue display(g_Display, DisplayState{.back_buffer = {1280, 960}, .fullscreen = true});
    IO_OnMouseMove({160, 120});
    frame();
    EXPECT_EQ(IO_GetMouseWindowX(0), 320);
}

TEST_F(KeyboardMouse, TextInputIsOnOnlyInARoomThatUsesText) {
    const auto type = [](SDL_Keycode symbol, int modifiers) {
        SDL_Event event{SDL_KEYDOWN};
        event.key.keysym.sym = symbol;
        event.key.keysym.mod = static_cast<Uint16>(modifiers);
        SDL_PushEvent(&event);
    };
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    type(SDLK_a, KMOD_LSHIFT);
    type(SDLK_b, KMOD_CAPS | KMOD_LSHIFT);
    type(SDLK_5, KMOD_NONE);
    type(SDLK_5, KMOD_LSHIFT);  // only the layout knows
    type(SDLK_c, KMOD_LCTRL);
    frame();
    EXPECT_FALSE(SDL_IsTextInputActive());
    EXPECT_EQ(variable("keyboard_string"), RValue("Ab5"));

    EXPECT_TRUE(SDL_IsTextInputActive());
    type(SDLK_d, KMOD_NONE);  // its text event tells the character
    frame();
    EXPECT_EQ(variable("keyboard_string"), RValue("Ab5"));
    IO_ExpectNoText();
    EXPECT_FALSE(SDL_IsTextInputActive());
    assign("keyboard_lastchar", "");
    EXPECT_TRUE(SDL_IsTextInputActive());
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

TEST_F(KeyboardMouse, TouchesDriveMouseDevices) {
    for (int id = 1; id <= 11; ++id) Pointer_OnEvent(PointerPhase::Down, id, {id, 0});
    frame();
    EXPECT_TRUE(IO_MouseButtonPressed(kLeftButton, 0));
    EXPECT_EQ(call("device_mouse_check_button_pressed", 9, 1), RValue(1));
    EXPECT_EQ(IO_GetMouseWindowX(9), 10);
    EXPECT_TRUE(Pointer_FrameCopy()[10].active);

    IO_Clear();
    EXPECT_TRUE(IO_MouseButtonDown(kLeftButton, 9));
    Pointer_OnEvent(PointerPhase::Up, 10, {});
    frame();
    EXPECT_EQ(IO_Frame().mice[9].buttons[0], kJustReleased);
}

TEST_F(KeyboardMouse, AClickDuringATouchDoesNotSwallowTheNextTouch) {
    Pointer_OnEvent(PointerPhase::Down, 1, {});
    IO_OnMouseButtonDown(kLeftButton, {});
    IO_OnMouseButtonUp(kLeftButton, {});
    Pointer_OnEvent(PointerPhase::Up, 1, {});
    frame();
    Pointer_OnEvent(PointerPhase::Down, 2, {});
    frame();
    EXPECT_TRUE(IO_MouseButtonPressed(kLeftButton, 0));
}

TEST_F(KeyboardMouse, AVirtualKeyIsPressedThenHeldThenReleased) {
    EXPECT_EQ(call("virtual_key_add", 10, 10, 20, 20, 65), RValue(1));
    for (const int bad_key : {-1, 256}) call("virtual_key_add", 10, 10, 20, 20, bad_key);
    Pointer_OnEvent(PointerPhase::Down, 1, {10, 29});
    frame();
    EXPECT_EQ(key('A'), Switch{.pressed = true});
    frame();
    EXPECT_EQ(key('A'), kHeld);
    Pointer_OnEvent(PointerPhase::Move, 1, {30, 29});
    frame();
    EXPECT_EQ(key('A'), kJustReleased);
    EXPECT_EQ(error_of([] { call("virtual_key_show", 0); }), "Illegal virtual key handle");

    VirtualKey& slot = VirtualKey_Table()[0];
    call("virtual_key_show", 1);
    EXPECT_TRUE(slot.flags & VirtualKey::kVisible);
    call("virtual_key_hide", 1);
    EXPECT_FALSE(slot.flags & VirtualKey::kVisible);
    call("virtual_key_delete", 1);
    EXPECT_FALSE(slot.flags & VirtualKey::kInUse);
}

}  // namespace
}  // namespace skl::test
