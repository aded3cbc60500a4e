#include "runtime/script/script.h"

#include "runtime/script/script_body.h"
#include "tests/support/engine_test.h"

namespace game {
namespace {

using skl::test::error_of;

enum Object { kParent, kChild };

const Var hp{"hp"}, grid{"grid"}, friend_{"friend"}, seen{"seen"};
const Service<Val()> debug_get_callstack{"debug_get_callstack"};

int asking_line = 0;
SKL_SCRIPT(tell_stack) { result = debug_get_callstack(); }
SKL_SCRIPT(ask_stack) {
    const Val teller = unbound_method("tell_stack");
    asking_line = __LINE__ + 1;
    result = invoke(self, teller);
}

SKL_METHOD(o_parent, Create_0, describe) { result = "parent"; }
SKL_METHOD(o_parent, Create_0, heal) { self[hp] += args.get_or(0, 1); }
SKL_EVENT(o_parent, Create_0) { self[hp] = 10; }

SKL_IMPLEMENT(o_child, Create_0, describe) { result = "child"; }
SKL_EVENT(o_child, Create_0) {
    event_inherited(self);
    self[seen] = self[describe]();
}

class ScriptLayer : public skl::test::EngineTest {
protected:
    ScriptLayer() {
        game.objects = {
            pack::ObjectRecord{.name = "o_parent", .events = {{0, 0, "skl_Object_o_parent_Create_0"}}},
            pack::ObjectRecord{
                .name = "o_child", .parent = kParent, .events = {{0, 0, "skl_Object_o_child_Create_0"}}}};
        game.rooms = {{.name = "room"}};
        game.header.room_order = {0};
        boot();
    }

    static Val spawn(int object) { return instance_create_depth(0, 0, 0, object); }
};

TEST_F(ScriptLayer, ComparisonsAndTruthFollowTheRulesOfScripts) {
    Num sum = 0;
    for (int i = 0; i < 80; ++i) sum += 0.015;
    EXPECT_TRUE(sum == 1.2 && sum >= 1.2 && sum <= 1.2 && !(sum < 1.2) && !(sum > 1.2));
    EXPECT_FALSE(undefined < 1 || undefined <= 1 || undefined > 1 || undefined >= 1 || undefined == 0);
    EXPECT_FALSE(Num(0.5) || Val(noone));
    EXPECT_TRUE(spawn(kParent));
    EXPECT_TRUE(Num(-50) % 360 == -50);
}

TEST_F(ScriptLayer, VariablesAreReachedThroughIdsObjectsAndArrays) {
    const Val one = spawn(kParent);
    const Val another = spawn(kChild);
    one[friend_] = another;
    one[friend_][hp] -= 3;
    one[hp] = another[hp];
    EXPECT_TRUE(first(kParent)[hp] == 7);

    one[grid][1][2] = "deep";
    EXPECT_EQ(string(one[grid]), R"([ 0,[ 0,0,"deep" ] ])");
    one[alarm][3] = 5;
    one[x] = 0.1;
    EXPECT_TRUE(one[alarm][3] == 5);
    EXPECT_EQ(Num(one[x]).value(), double{0.1f});

    EXPECT_EQ(error_of([&] { another[grid] + 1; }), "Variable o_child.grid not set before reading it.");
    instance_destroy(kChild);
    EXPECT_THAT(error_of([] { first(kChild); }), testing::HasSubstr("Unable to find any instance"));
}

TEST_F(ScriptLayer, AChildsMethodReplacesTheOneItsParentDeclares) {
    const Val child = spawn(kChild);
    EXPECT_TRUE(child[seen] == "child");

    // The method stays bound to its instance, whoever holds it.
    const Val parent = spawn(kParent);
    parent[heal] = child[heal];
    parent[heal](5);
    parent[heal]();
    EXPECT_TRUE(child[hp] == 16 && parent[hp] == 10);
}

TEST_F(ScriptLayer, TheCallStackTellsWhereEachFunctionIs) {
    const Val stack = invoke(spawn(kParent), unbound_method("ask_stack"));
    EXPECT_EQ(string(stack[1]), skl::format("skl_Script_ask_stack:%d", asking_line));
}

TEST_F(ScriptLayer, WithVisitsOnlyWhatExistedAndStillLives) {
    const Val opener = spawn(kParent);
    const Val doomed = spawn(kChild);
    spawn(kChild);
    int visits = 0;
    for (Self visited : with(opener, kParent)) {
        EXPECT_TRUE(visited.other() == opener);
        instance_destroy(doomed);
        spawn(kChild);
        ++visits;
    }
    EXPECT_EQ(visits, 2);
}

std::string add_up(Self, Num first, Default<20> second, Default<true> doubled) {
    return string((first + second) * (doubled ? 2 : 1));
}

TEST_F(ScriptLayer, AnAbsentOrUndefinedArgumentTakesItsDefault) {
    const MethodBody body = script_body(add_up);
    const struct {
        std::vector<Val> arguments;
        const char* sum;
    } cases[] = {{{1}, "42"}, {{1, 2}, "6"}, {{1, undefined, false}, "21"}, {{1, 2, false, 99}, "3"}};
    for (const auto& [arguments, sum] : cases) {
        std::vector<skl::RValue> values;
        for (const Val& argument : arguments) values.push_back(argument.raw());
        Val result;
        body(global, Params(values), result);
        EXPECT_EQ(string(result), sum);
    }
}

}  // namespace
}  // namespace game
