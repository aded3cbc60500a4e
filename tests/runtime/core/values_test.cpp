#include <thread>

#include "runtime/core/calls/builtin.h"
#include "runtime/core/values/operators.h"
#include "runtime/core/values/variables.h"
#include "tests/support/core_test.h"

namespace skl::test {
namespace {

using ScriptValues = CoreTest;
using ::testing::HasSubstr;

TEST_F(ScriptValues, Compare) {
    const RValue undefined = RValue::undefined();
    const struct {
        RValue a, b;
        int order;
    } cases[] = {
        {1, 1.000009, 0},
        {1, 1.00002, -1},
        {INFINITY, INFINITY, 0},
        {NAN, NAN, 1},
        {RValue::ref(100001), 100001, 0},
        {RValue::boolean(true), RValue::int32(1), 0},
        {RValue::int64(INT64_MAX), RValue::int64(INT64_MAX - 1), 1},
        {"abc", "abd", -1},
        {"2.5", 2.5, 0},
        {"two", 2, kUnordered},
        {" 2 ", 2, 0},
        {"2nd prize", 2, kUnordered},
        {undefined, undefined, 0},
        {undefined, 0, kUnordered},
    };
    for (const auto& [a, b, order] : cases) {
        EXPECT_EQ(RValue_Compare(a, b, g_MathEpsilon, true), order)
            << RValue_ToText(a) << " " << RValue_ToText(b);
    }
    EXPECT_EQ(RValue_Compare(RValue::int32(5), RValue::int64(6), 1, false), 0);
    EXPECT_EQ(error_of([] { RValue_Equal(RValue::unset(), 0); }), "Cannot compare unset variables");
    EXPECT_EQ(error_of([] { RValue_Compare(array_of(), 0, 0, true); }), "Illegal array use");
}

TEST_F(ScriptValues, Convert) {
    EXPECT_EQ(RValue_ToReal(" 0x10"), 16);
    EXPECT_EQ(RValue_ToInt32(-2.9), -2);
    EXPECT_EQ(RValue_ToInt32(3e9), INT32_MIN);
    EXPECT_EQ(RValue_ToInt64("9007199254740993"), 9007199254740993);
    EXPECT_FALSE(RValue_ToBool(0.5));
    EXPECT_FALSE(RValue_ToBool(-4));
    EXPECT_TRUE(RValue_ToBool(RValue::ref(100001)));
    EXPECT_EQ(error_of([] { RValue_ToReal("x1"); }), "unable to convert string \"x1\" to number");
    EXPECT_EQ(error_of([] { RValue_ToInt32(RValue::undefined()); }), "I32 argument is undefined");
}

TEST_F(ScriptValues, ArithmeticKeepsIntegerWidthsAndReportsWrongKinds) {
    const auto apply = [](auto operation, RValue left, const RValue& right) {
        operation(left, right);
        return left;
    };
    EXPECT_EQ(apply(RValue_AddAssign, RValue::int32(INT32_MAX), RValue::int32(1)), RValue::int32(INT32_MIN));
    EXPECT_EQ(apply(RValue_MulAssign, RValue::int32(-3), RValue::int64(4)), RValue::int64(-12));
    EXPECT_EQ(apply(RValue_ModAssign, RValue::int64(INT64_MIN), RValue::int32(-1)), RValue::int64(0));
    EXPECT_EQ(apply(RValue_ModAssign, -50, 360), RValue(-50));
    EXPECT_EQ(apply(RValue_DivAssign, 1, 0), RValue(INFINITY));
    EXPECT_EQ(apply(RValue_AddAssign, "a", "b"), RValue("ab"));
    EXPECT_EQ(error_of([&] { apply(RValue_AddAssign, "a", 1); }), "unable to add a number to string");
    EXPECT_EQ(error_of([&] { apply(RValue_ModAssign, 1, 0); }), "unable to mod by 0");
    EXPECT_THAT(error_of([&] { apply(RValue_SubAssign, RValue::undefined(), 1); }),
                HasSubstr("invalid type for -="));
}

TEST_F(ScriptValues, PrintContainersAndCutCycles) {
    EXPECT_EQ(RValue_ToText(0x1p63), "9223372036854775808.00");
    ZVObjectBase* object = Struct_Create();
    object->SetMember("list", array_of(1, 2.5, "a"));
    object->SetMember("again", object);
    EXPECT_EQ(RValue_ToText(object),
              R"({ list : [ 1,2.50,"a" ], again : "Warning: recursive struct found" })");
}

TEST_F(ScriptValues, AnArrayIsCopiedOnlyWhenSharedAndForeign) {
    RValue original = array_of(1);
    RValue alias = original;
    RValue_WriteIndexed(alias, 2, 0);
    EXPECT_EQ(original, array_of(2));

    g_ArrayOwnerToken = 7;
    RValue_WriteIndexed(alias, 3, 2);
    EXPECT_EQ(original, array_of(2));
    EXPECT_EQ(alias, array_of(2, 0, 3));

    const RefDynamicArrayOfRValue* unshared = original.array();
    RValue_WriteIndexed(original, 4, 0);
    EXPECT_EQ(original.array(), unshared);

    EXPECT_THAT(error_of([&] { RValue_WriteIndexed(original, 0, INT32_MAX); }),
                HasSubstr("Memory allocation failed"));
    original.array()->immutable = true;
    EXPECT_EQ(error_of([&] { RValue_WriteIndexed(original, 0, 0); }), "Unable to write to immutable array");
}

// Whether it was collected yet must not show.
TEST_F(ScriptValues, AnArrayThatNobodyHoldsDoesNotShareItsItems) {
    RValue item = array_of(1);
    const RefDynamicArrayOfRValue* const itself = item.array();
    RValue outer = array_of(array_of(item));
    RefDynamicArrayOfRValue* const dropped = outer.array();
    outer = 0;
    g_ArrayOwnerToken = 7;
    RValue_WriteIndexed(item, 2, 0);
    EXPECT_EQ(item.array(), itself);

    // C++ code may still read it, and give it to a value again.
    EXPECT_EQ(dropped->items[0], array_of(array_of(2)));
    outer = dropped;
    RValue_WriteIndexed(item, 3, 0);
    EXPECT_EQ(outer, array_of(array_of(array_of(2))));
    EXPECT_EQ(item, array_of(3));
}

TEST_F(ScriptValues, MembersKeepTheirOrderThroughGrowthAndRemoval) {
    MemberMap members;
    for (int slot = 100; slot > 0; --slot) members.find_or_add(slot * 64) = slot;
    for (int slot = 1; slot <= 100; slot += 2) members.remove(slot * 64);
    int expected = 100;
    for (const Member& member : members) {
        EXPECT_EQ(member.slot, expected * 64);
        EXPECT_EQ(*members.find(member.slot), RValue(expected));
        EXPECT_EQ(members.find(member.slot - 64), nullptr);
        expected -= 2;
    }
    EXPECT_EQ(expected, 0);
}

TEST_F(ScriptValues, PropertiesGetTheIndexAndMayBeReadOnly) {
    struct Native : ZVObjectBase {
        int cells[2] = {};
    };
    static constexpr PropertyRow kRows[] = {
        {"cell", [](ZVObjectBase& self, int i) -> RValue { return static_cast<Native&>(self).cells[i]; },
         [](ZVObjectBase& self, const RValue& v, int i) {
             static_cast<Native&>(self).cells[i] = RValue_ToInt32(v);
         }},
        {"size", [](ZVObjectBase&, int) -> RValue { return 2; }}};
    static constexpr NativeClass kClass{"Native", "[[Native]]", kRows};
    Native& native = *GC_New<Native>();
    native.SetupPrototype(kClass);

    Variable_WriteSlot(native, Code_Variable_MemberSlot("cell"), 1, 9);
    EXPECT_EQ(native.cells[1], 9);
    EXPECT_EQ(Variable_ReadSlot(native, Code_Variable_MemberSlot("cell"), 1), RValue(9));
    EXPECT_EQ(error_of([&] { Variable_WriteSlot(native, Code_Variable_MemberSlot("size"), 3); }),
              "Unable to set property");
}

TEST_F(ScriptValues, ArgumentsAreChecked) {
    const RValue values[] = {4294967295.0, "-3 apples", "pear"};
    const Args args(values, "pick");
    EXPECT_EQ(args.int32(0), -1);
    EXPECT_EQ(args.real(1), -3);
    EXPECT_EQ(error_of([&] { args.real(2); }),
              "pick argument 3 incorrect type (string) expecting a Number (ZVGR)");
    EXPECT_EQ(error_of([&] { args.string(3); }), "pick argument 4 is missing (3 given)");

    const QuietErrors quiet;
    EXPECT_EQ(args.real(7), 0);
    EXPECT_TRUE(quiet.happened());
}

TEST_F(ScriptValues, MethodsRunOnTheirBoundSelfAndErrorsListTheCallers) {
    define("skl_Script_inner", [](ZVObjectBase* self, ZVObjectBase*, const Args& args) -> RValue {
        if (args.count() > 0) Error_Raise("%s", "100%");
        return self;
    });
    const CCode& outer =
        define("skl_Script_outer", [](ZVObjectBase* self, ZVObjectBase* other, const Args& args) {
            return VM_CallFunction(self, other, Script_IdOfName("inner"), args.all());
        });
    ZVObjectBase* bound = Struct_Create();
    ZVObjectBase* caller = Struct_Create();
    EXPECT_EQ(VM_InvokeMethodValue(caller, caller, Method_Create(outer.script_id(), bound)), RValue(bound));
    EXPECT_EQ(VM_InvokeMethodValue(caller, caller, outer.script_id()), RValue(caller));
    EXPECT_EQ(error_of([&] { VM_InvokeMethodValue(caller, caller, "outer"); }),
              "argument is not a method, unable to call");
    try {
        const RValue argument = 1;
        Code_Execute(outer, caller, caller, {&argument, 1});
        FAIL();
    } catch (const ZVSKLException& error) {
        EXPECT_THAT(error.what(),
                    HasSubstr("100%\n\nCall stack:\n    skl_Script_inner:0\n    skl_Script_outer:0\n"));
    }
}

TEST_F(ScriptValues, RecursionEndsWhenTheStackDoes) {
    int depth = 0, deepest = 0;
    const CCode& dive = define("skl_Script_dive", [&](ZVObjectBase* self, ZVObjectBase* other, const Args&) {
        if (++depth == deepest) return RValue();
        return VM_CallFunction(self, other, Script_IdOfName("dive"));
    });
    const auto dive_to = [&](int limit) {
        depth = 0;
        deepest = limit;
        return error_of([&] { Code_Execute(dive, nullptr, nullptr); });
    };
    EXPECT_EQ(dive_to(1500), "");
    EXPECT_THAT(dive_to(-1), HasSubstr("recursion"));
    // The stack of another thread has its own end.
    std::thread([&] { EXPECT_THAT(dive_to(-1), HasSubstr("recursion")); }).join();
}

}  // namespace
}  // namespace skl::test
