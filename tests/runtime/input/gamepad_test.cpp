#include "runtime/input/gamepad_mapping.h"
#include "tests/runtime/input/input_test.h"
#include "tests/support/virtual_pad.h"

namespace skl::test {
namespace {

using testing::ElementsAre;

class SdlPads : public InputTest {
protected:
    void SetUp() override {
        IO_Init(true);
        ASSERT_TRUE(Pads_AreAvailable());
        if (!Pads_List().empty()) GTEST_SKIP() << "a real controller is attached";
    }
};

TEST_F(SdlPads, TwoComeAndGoWhileTheGameRuns) {
    std::optional<VirtualPad> first(true);
    VirtualPad second(true);
    frame();
    EXPECT_THAT(take_events(), ElementsAre("gamepad discovered 0", "gamepad discovered 1"));
    EXPECT_EQ(call("gamepad_get_description", 0), RValue("XInput STANDARD GAMEPAD"));

    first->button(SDL_CONTROLLER_BUTTON_A, true);
    second.button(SDL_CONTROLLER_BUTTON_BACK, true);
    frame();
    EXPECT_TRUE(Gamepad_CheckPressed(0, gp::face1) && Gamepad_CheckPressed(1, gp::select));
    EXPECT_FALSE(Gamepad_Check(1, gp::face1));
    frame();
    EXPECT_TRUE(Gamepad_Check(0, gp::face1) && !Gamepad_CheckPressed(0, gp::face1));

    first.reset();
    frame();
    EXPECT_FALSE(Gamepad_IsConnected(0) || Gamepad_Check(0, gp::face1));
    EXPECT_EQ(call("gamepad_button_count", 0), RValue(0));
    first.emplace(true);
    frame();
    EXPECT_THAT(take_events(), ElementsAre("gamepad lost 0", "gamepad discovered 0"));
    EXPECT_TRUE(Gamepad_Check(1, gp::select));
}

TEST_F(SdlPads, SticksTriggersAndMotors) {
    VirtualPad pad(true);
    frame();
    pad.axis(SDL_CONTROLLER_AXIS_LEFTX, 16384);
    pad.axis(SDL_CONTROLLER_AXIS_LEFTY, -32768);
    pad.axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT, -32768);
    pad.axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 32767);
    call("gamepad_set_vibration", 0, 7, 0);
    frame();
    EXPECT_EQ(Gamepad_Axis(0, gp::axislh), 0.5f);
    EXPECT_EQ(Gamepad_Axis(0, gp::axislv), -1);
    EXPECT_EQ(Gamepad_Axis(0, 1), 1);
    EXPECT_EQ(Gamepad_Button(0, gp::shoulderlb), 0);
    EXPECT_EQ(Gamepad_Button(0, gp::shoulderrb), 255 / 256.0f);
    EXPECT_EQ(pad.left_motor, 65535);
    EXPECT_EQ(Joystick_Read(0)->y, 0);

    expect_results({{"gamepad_is_supported", {}, 1},
                    {"gamepad_is_connected", {0}, 1},
                    {"gamepad_is_connected", {1}, 0},
                    {"gamepad_axis_value", {0, int{gp::axislh}}, 0.5},
                    {"gamepad_axis_value", {0, int{gp::axislv}}, -1},
                    {"gamepad_button_value", {0, int{gp::shoulderrb}}, 255 / 256.0},
                    {"gamepad_button_check_pressed", {0, int{gp::shoulderrb}}, 1},
                    {"gamepad_set_button_threshold", {0, 0.25}, kUndefined},
                    {"gamepad_set_axis_deadzone", {0, 0.75}, kUndefined},
                    {"gamepad_get_button_threshold", {0}, 0.25},
                    {"gamepad_get_axis_deadzone", {0}, 0.75},
                    {"gamepad_axis_value", {0, int{gp::axislh}}, 0}});
    pad.axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, -32768);
    frame();
    expect_results({{"gamepad_button_check_pressed", {0, int{gp::shoulderrb}}, 0},
                    {"gamepad_button_check_released", {0, int{gp::shoulderrb}}, 1}});
}

TEST_F(SdlPads, TheLineThatFitsThePadBestWins) {
    const PadIdentity pad{5, 0, 0, 0, 0x34, 0x12, 0, 0, 0xCD, 0xAB, 0, 0, 0x11, 1};
    const std::pair<const char*, const char*> added_and_chosen[] = {
        {"0300000034120000cdab000000000000,Windows,platform:Windows,", "Windows"},
        {"0300000034120000cdab000010010000,Linux,platform:Linux,", "Linux"},
        {"0300000034120000cdab000000000000,Later,platform:Windows,", "Linux"},
        {"0300000034120000ceab000011010000,Another,platform:Linux,", "Linux"},
        {"0500000034120000CDAB000011010000,Bluetooth,platform:Linux,", "Bluetooth"},
        {"0300000034120000cdab000011010000,Cable,platform:Linux,", "Bluetooth"},
        {"0300000034120000cdab000000000000,Mine,a:b0,", "Mine"},
        {"0500000034120000cdab000011010000,Stock,platform:Linux,", "Mine"}};
    for (const auto& [line, name] : added_and_chosen) {
        GamepadMapping_AddFromString(line);
        EXPECT_EQ(GamepadMapping_FindByGuid(pad)->name, name) << line;
    }
}

TEST_F(SdlPads, AnyLineWinsOverABuiltInOne) {
    const PadIdentity pad{3, 0, 0, 0, 0x79, 0, 0, 0, 6, 0, 0, 0, 0x10, 1};
    EXPECT_EQ(GamepadMapping_FindByGuid(pad)->name, "Twin Stick USB Pad");
    GamepadMapping_AddFromString("03000000790000000600000011010000,Mine,platform:Linux,");
    EXPECT_EQ(GamepadMapping_FindByGuid(pad)->name, "Mine");
}

TEST_F(SdlPads, AnUnknownPadIsRawUntilTheDatabaseKnowsIt) {
    std::optional<VirtualPad> pad(false);
    frame();
    pad->hat(SDL_HAT_LEFTUP);
    frame();
    const std::string guid = call("gamepad_get_guid", 4).text();
    EXPECT_EQ(guid, "0300000034120000cdab000000000000");
    EXPECT_EQ(call("gamepad_button_count", 4), RValue(4));
    EXPECT_EQ(call("gamepad_hat_count", 4), RValue(1));
    EXPECT_EQ(call("gamepad_hat_value", 4, 0), RValue(9));

    pad.reset();
    saves.write("pads.txt",
                "# ours\r\n" + guid + ",Old,a:b0,\nnonsense\n" + guid + ",Mac,platform:Mac OS X,\n");
    EXPECT_EQ(call("gamepad_add_hardware_mapping_from_file", "pads.txt"), RValue(2));
    call("gamepad_add_hardware_mapping_from_string", guid + ",Mine,a:b3,dpup:h0.1,lefty:a2,platform:Linux,");
    pad.emplace(false);
    frame();
    pad->button(3, true);
    pad->hat(SDL_HAT_UP);
    pad->axis(2, 32767);
    frame();
    EXPECT_EQ(call("gamepad_get_description", 4), RValue("Mine"));
    EXPECT_TRUE(Gamepad_Check(4, gp::face1) && Gamepad_Check(4, gp::padu));
    EXPECT_EQ(Gamepad_Axis(4, gp::axislv), 1);
    EXPECT_EQ(call("gamepad_button_count", 4), RValue(17 + 3));
    EXPECT_EQ(call("gamepad_axis_count", 4), RValue(4 + 2));
}

using Pads = InputTest;

TEST_F(Pads, DeadZonesThresholdsAndInputCodes) {
    Gamepad pad;
    pad.axis_dead_zone = 0.25f;
    Gamepad_SetValues(pad, {{0.5f, 0.49f}, {0.2f, 0.25f, 0.625f, 1, -0.625f}, {}});
    for (const auto& [code, value] : {std::pair{0, 0.0f},
                                      {1, 0},
                                      {2, 0.5f},
                                      {3, 1},
                                      {4, -0.5f},
                                      {5, 0},
                                      {-1, 0},
                                      {kPadNegated | 4, 0.5f},
                                      {kPadOtherKind | 1, 0.49f}}) {
        EXPECT_EQ(Gamepad_AxisValue(pad, code), value) << code;
    }
    EXPECT_TRUE(Gamepad_ButtonPressed(pad, 0));
    EXPECT_FALSE(Gamepad_ButtonDown(pad, 1));
    EXPECT_EQ(Gamepad_ButtonValue(pad, kPadOtherKind | kPadNegativeHalf | 4), 0.625f);
    EXPECT_EQ(Gamepad_ButtonValue(pad, kPadOtherKind | kPadNegativeHalf | 0), 0);
    EXPECT_EQ(Gamepad_MapButtonConstant(2, gp::select), 5);
    EXPECT_EQ(Gamepad_MapButtonConstant(5, gp::select), 8);
    EXPECT_EQ(Gamepad_MapAxisConstant(0, 40000), 0);
}

TEST_F(Pads, BadSlotsAndSettings) {
    EXPECT_EQ(call("gamepad_get_guid", 99), RValue("device index out of range"));
    EXPECT_EQ(call("gamepad_get_mapping", 0), RValue("no mapping"));
    EXPECT_EQ(call("gamepad_button_check", -1, int{gp::face1}), RValue(0));
    EXPECT_EQ(error_of([] { call("gamepad_set_axis_deadzone", 0, 1.5); }),
              "Axis dead zone is outside the accepted range");
    EXPECT_EQ(call("gamepad_get_axis_deadzone", 0), RValue(0));
    take_console();
    expect_results(
        {{"gamepad_set_option", {0, "gyro", 1}, 0}, {"gamepad_get_option", {0, "gyro"}, kUndefined}});
    EXPECT_EQ(take_console(),
              "Failed to set option 'gyro' for gamepad 0.\nCould not get option 'gyro' for gamepad 0.\n");
    g_Launch.no_direct_input = true;
    IO_Init();
    EXPECT_EQ(call("gamepad_get_device_count"), RValue(4));
}

TEST_F(Pads, MappedValues) {
    constexpr int kTrigger = 6;
    constexpr int kUp = 12;
    struct Case {
        const char* bindings;
        int target;
        PadValues raw;
        float expected;
    };
    const Case cases[] = {
        {"leftx:a0", kTargetLeftX, {{}, {-0.3f}, {}}, -0.3f},
        {"+leftx:+a0,-leftx:-a0", kTargetLeftX, {{}, {0.5f}, {}}, 0.5f},
        {"+leftx:+a0,-leftx:-a0", kTargetLeftX, {{}, {-0.25f}, {}}, -0.25f},
        {"+leftx:a0", kTargetLeftX, {{}, {0.5f}, {}}, 0.75f},
        {"dpup:-a0", kUp, {{}, {0}, {}}, 0},
        {"dpup:-a0", kUp, {{}, {-1}, {}}, 1},
        {"dpup:h0.1", kUp, {{}, {}, {3}}, 1},
        {"+rightx:b1,-rightx:b0", kTargetRightX, {{1, 0}, {}, {}}, -1},
        {"-rightx:b0", kTargetRightX, {{0}, {}, {}}, 0},
        {"lefttrigger:a0~", kTrigger, {{}, {1}, {}}, 0},
        {"leftx:a-1", kTargetLeftX, {{}, {1}, {}}, 0},
        {"a:b99999999999", 0, {{1}, {}, {}}, 0},
    };
    for (const Case& each : cases) {
        const auto mapping = GamepadMapping_Parse(std::string("guid,Pad,") + each.bindings);
        EXPECT_EQ(getMappedPadValueForMappingInput(*mapping, each.target, each.raw), each.expected)
            << each.bindings;
    }
}

TEST_F(Pads, MappingsAreWrittenBackInTargetOrder) {
    take_console();
    call("gamepad_test_mapping", 4, "guid,Pad,-leftx:-a0,paddle1:b7,A:b0,x:q1,dpup:h0.1,platform:Windows,");
    EXPECT_EQ(call("gamepad_get_mapping", 4), RValue("guid,Pad,platform:Windows,a:b0,dpup:h0.1,-leftx:a0,"));
    EXPECT_EQ(take_console(), "Unable to parse gamepad mapping value - q1");
    call("gamepad_remove_mapping", 4);
    EXPECT_EQ(call("gamepad_get_mapping", 4), RValue("no mapping"));

    for (const char* name : {"First", "Second"})
        call("gamepad_add_hardware_mapping_from_string", std::string("guid,") + name + ",a:b0,");
    EXPECT_THAT(
        call("gamepad_get_hardware_mappings").text(),
        testing::StartsWith("guid,Second,platform:Windows,a:b0,\nguid,First,platform:Windows,a:b0,\n"));
    EXPECT_EQ(GamepadMapping_Parse("only,one comma"), nullptr);
}

}  // namespace
}  // namespace skl::test
