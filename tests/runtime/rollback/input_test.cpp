#include "runtime/rollback/input.h"

#include "runtime/rollback/input_sources.h"
#include "tests/runtime/rollback/rollback_test.h"

namespace skl::test {
namespace {

using ::testing::HasSubstr;

class Input : public RollbackTest {
public:
    Input() { boot(); }

    static RValue input(const char* label, int player = 0) {
        return call("rollback_get_input", player).object()->GetMember(label);
    }
};

TEST_F(Input, TheDefaultKeysAreABitEachAndTheirEdgesSurviveTheRollback) {
    call("rollback_create_game", 1);
    step(2);
    press('W');
    press(vk::left);
    step();
    EXPECT_EQ(RollbackInput_CollectLocal(), (Bytes{2, 2}));
    EXPECT_EQ(input("w_pressed"), RValue(1));
    release('W');
    step();
    EXPECT_EQ(input("w_released"), RValue(1));
    EXPECT_EQ(input("left"), RValue(1));
    EXPECT_EQ(input("left_pressed"), RValue(0));
    EXPECT_EQ(error_of([] { input("w", 1); }), "Input player_id 1 is out of range.");
}

TEST_F(Input, AnalogueSourcesAreQuantisedAndCodesCombineUnderALabel) {
    FakePad pad;
    call("rollback_define_input", struct_of({{"across", +kMouseWindowX},
                                             {"down", +kMouseRoomY},
                                             {"throttle", +gp::shoulderrb},
                                             {"steer", +gp::axislh},
                                             {"fire", array_of(+kLeftButton, +gp::face1)}}));
    call("rollback_create_game", 1, false);
    pad.press(gp::shoulderrb, 0.5);
    pad.press(gp::face1);
    pad.tilt(gp::axislh, -1);
    IO_OnMouseMove({20000, 0});
    step();
    EXPECT_EQ(input("across"), RValue(3616));
    EXPECT_EQ(input("throttle"), RValue(0.5));
    EXPECT_EQ(input("steer"), RValue(-1));
    EXPECT_EQ(input("fire_pressed"), RValue(1));
    // Two buttons, then 125 from its highest bit: 0 1 01111101.
    EXPECT_EQ(RollbackInput_CollectLocal()[0], 0b11111010);

    pad.tilt(gp::axislh, 1);
    pad.release(gp::face1);
    IO_OnMouseMove({0, -5000});
    IO_OnMouseButtonDown(kLeftButton, {});
    step();
    EXPECT_EQ(input("steer"), RValue(1));
    EXPECT_EQ(input("fire"), RValue(1));
    EXPECT_LT(input("down").real(), 0);
}

TEST_F(Input, AMockLetsTheKeyboardPlayTheSecondPlayer) {
    call("rollback_define_mock_input", 1, struct_of({{"left", 'J'}}));
    call("rollback_create_game", 2);
    press('J');
    step();
    EXPECT_EQ(input("left_pressed", 1), RValue::boolean(true));
    EXPECT_EQ(input("left", 0), RValue(0));
    CInstance& second = create(pawn);
    EXPECT_THAT(error_of([&] { call_on(&second, "rollback_get_input"); }),
                HasSubstr("Could not find player_id"));
    second.SetMember("player_id", 1);
    EXPECT_EQ(call_on(&second, "rollback_get_input").object()->GetMember("left"), RValue::boolean(true));
}

TEST_F(Input, ABadDefinitionIsRefusedAndTheOldOneKept) {
    const RValue keys = array_of();
    for (int code = 0; code < 240; ++code) keys.array()->items.push_back(code);
    call("rollback_define_input", struct_of({{"all", keys}}));
    const std::pair<ZVObjectBase*, const char*> cases[] = {
        {struct_of({}), "Empty input definition."},
        {struct_of({{"a", array_of(1, "2")}}),
         "Input definition with label a is not a real value or array of reals."},
        {struct_of({{"a", 65}, {"b", 65}}),
         "Input definition contains constant 65 twice which is not allowed."},
        {struct_of({{"all", keys}, {"more", 240}}), "Input definition needs more than 240 bits."},
    };
    for (const auto& entry : cases)
        EXPECT_EQ(error_of([&] { call("rollback_define_input", entry.first); }), entry.second);
    EXPECT_EQ(RollbackInput_Size(), 30u);
    EXPECT_EQ(error_of([] {
                  call("rollback_define_mock_input", 1, struct_of({{"a", "b"}}));
              }),
              "Mock definition contains non-real value.");
}

}  // namespace
}  // namespace skl::test
