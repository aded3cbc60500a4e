#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

class Arrays : public CoreTest {
protected:
    const RValue is_even = method([](const Args& args) { return args.int32(0) % 2 == 0; });
    const RValue sum = method([](const Args& args) { return args.real(0) + args.real(1); });
    const RValue difference = method([](const Args& args) { return args.real(0) - args.real(1); });
    const RValue identity = method([](const Args& args) { return args[0]; });
};

TEST_F(Arrays, RangesCountFromEitherEndAndWalkEitherWay) {
    const RValue five = array_of(0, 1, 2, 3, 4);
    expect_results({
        {"array_map", {five, identity, -1, 1}, array_of(4)},
        {"array_map", {five, identity, 3, -10}, array_of(3, 2, 1, 0)},
        {"array_map", {five, identity, 10}, array_of()},
        {"array_map", {five, identity, 10, -2}, array_of(4, 3)},
        {"array_map", {five, identity, -99, 2}, array_of(0, 1)},
        {"array_map", {five, identity, 4, -INFINITY}, array_of(4, 3, 2, 1, 0)},
        {"array_map", {array_of(), identity, 0, -1}, array_of()},
    });
}

TEST_F(Arrays, EditsInPlace) {
    const auto abc = [] { return array_of("a", "b", "c"); };
    const RValue overlapping = abc();
    expect_changes({
        {"array_delete", {abc(), 1, -1}, array_of("a", "c")},
        {"array_delete", {abc(), 1, -5}, array_of("c")},
        {"array_delete", {abc(), 3, -1}, array_of("a", "b")},
        {"array_insert", {abc(), -1, 1, 2}, array_of("a", "b", 1, 2, "c")},
        {"array_insert", {array_of(), 2, "x"}, array_of(0, 0, "x")},
        {"array_push", {array_of(1), 2, 3}, array_of(1, 2, 3)},
        {"array_pop", {abc()}, array_of("a", "b")},
        {"array_shift", {abc()}, array_of("b", "c")},
        {"array_pop", {array_of()}, array_of()},
        {"array_resize", {abc(), -1}, array_of()},
        {"array_copy", {overlapping, 2, overlapping, 0, 3}, array_of("a", "b", "a", "b", "c")},
        {"array_reverse_ext", {abc(), 1}, array_of("a", "c", "b")},
        {"array_filter_ext", {array_of(1, 2, 3, 4), is_even}, array_of(2, 4, 3, 4)},
        {"array_map_ext", {array_of(5, 5, 5), sum, 1}, array_of(5, 6, 7)},
        {"array_unique_ext", {array_of(1, 1, 2)}, array_of(1, 2, 2)},
        {"array_sort", {array_of(3, 1, 2), kFalse}, array_of(3, 2, 1)},
        {"array_sort", {array_of(3, 2, kUndefined, 1), kTrue}, array_of(1, 2, 3, kUndefined)},
        {"array_sort", {array_of(2, kUndefined, 3, 1), kFalse}, array_of(3, 2, 1, kUndefined)},
        {"array_sort", {array_of(3, "b", 1, "2", "a"), kTrue}, array_of(1, "2", 3, "a", "b")},
        {"array_sort", {array_of(1, "b", 3, "a"), kFalse}, array_of(3, 1, "b", "a")},
        {"array_sort", {array_of(0.5, 0.2, 5e9, 0.1), difference}, array_of(0.1, 0.2, 0.5, 5e9)},
        {"array_set", {array_of(), 1, "x"}, array_of(0, "x")},
        {"array_set_2D", {array_of(), 1, 1, "x"}, array_of(0, array_of(0, "x"))},
    });
}

TEST_F(Arrays, SearchesAndCombines) {
    const RValue numbers = array_of(1, 2, 3);
    expect_results({
        {"array_create", {2, "x"}, array_of("x", "x")},
        {"array_create", {-2}, array_of()},
        {"array_create_ext", {2, identity}, array_of(0, 1)},
        {"array_length", {5}, kUndefined},
        {"array_length_1d", {numbers}, 3},
        {"array_height_2d", {array_of(numbers, 1)}, 2},
        {"array_set_2D_post", {array_of(array_of(5, 6)), 0, 1, 7}, 6},
        {"array_concat", {numbers, array_of(8), array_of(9)}, array_of(1, 2, 3, 8, 9)},
        {"array_reverse", {numbers, 1}, array_of(3, 2)},
        {"array_filter", {array_of(1, 2, 3, 4), is_even}, array_of(2, 4)},
        {"array_contains", {numbers, 1}, kTrue},
        {"array_contains", {numbers, 1, 1}, kFalse},
        {"array_length_2d", {numbers, 0}, 0},
        {"array_last", {numbers}, 3},
        {"array_first", {array_of()}, kUndefined},
        {"array_set_post", {array_of(1), 0, 2}, 1},
        {"array_set_pre", {array_of(1), 0, 2}, 2},
        {"array_get_2D", {array_of(numbers), 0, 2}, 3},
        {"array_get_index", {numbers, 2.000001}, 1},
        {"array_find_index", {numbers, is_even, 2}, -1},
        {"array_any", {numbers, is_even}, kTrue},
        {"array_all", {numbers, is_even}, kFalse},
        {"array_all", {array_of(), is_even}, kTrue},
        {"array_contains_ext", {array_of(1, 1), array_of(1, 2), true}, kFalse},
        {"array_contains_ext", {numbers, array_of(3, 1), true}, kTrue},
        {"array_contains_ext", {numbers, array_of(9, 1)}, kTrue},
        {"array_contains_ext", {array_of(), array_of()}, kTrue},
        {"array_reduce", {numbers, sum}, 6},
        {"array_reduce", {numbers, sum, 10, 1}, 15},
        {"array_copy_while", {array_of(2, 4, 5, 6), is_even}, array_of(2, 4)},
        {"array_union", {numbers, array_of(3, 4)}, array_of(1, 2, 3, 4)},
        {"array_intersection", {array_of(3, 2, 2, 1), numbers, array_of(2, 3)}, array_of(3, 2)},
        {"array_unique", {array_of(1, 1.000001, 0.9999999)}, array_of(1, 0.9999999)},
        {"array_equals", {array_of(1, array_of(2)), array_of(1, array_of(2))}, kTrue},
        {"array_equals", {array_of(1, array_of(2)), array_of(1, array_of(3))}, kFalse},
        {"array_equals", {array_of(1), array_of(1, 2)}, kFalse},
    });
}

TEST_F(Arrays, ForeachVisitsValuesWithTheirPositions) {
    std::vector<RValue> visited;
    call("array_foreach", array_of("a", "b", "c"), method([&](const Args& args) {
             visited.push_back(array_of(args[0], args[1]));
             return RValue();
         }),
         1);
    EXPECT_THAT(visited, testing::ElementsAre(array_of("b", 1), array_of("c", 2)));
}

TEST_F(Arrays, ComparesArraysThatHoldThemselves) {
    const RValue a = array_of(1), b = array_of(1);
    call("array_push", a, a);
    call("array_push", b, b);
    EXPECT_EQ(call("array_equals", a, b), kTrue);
}

TEST_F(Arrays, ANestedWriteCopiesARowThatAnotherOwnerShares) {
    const RValue row = array_of(1);
    const RValue table = array_of(row);
    call("@@array_set_owner@@", 42);
    call("array_set", call("array_get", table, 0, true), 0, 2);
    EXPECT_EQ(table, array_of(array_of(2)));
    EXPECT_EQ(row, array_of(1));
}

TEST_F(Arrays, CallbacksMayChangeTheArrayOrThrow) {
    RValue array = array_of("a", "b", "c");
    const RValue empties = method([&](const Args& args) {
        call("array_resize", array, 0);
        return args[0];
    });
    EXPECT_EQ(call("array_map", array, empties), array_of("a"));

    array = array_of(3, 1, 2);
    call("array_sort", array, method([&](const Args& args) {
             call("array_resize", array, 0);
             return args.real(0) - args.real(1);
         }));
    EXPECT_EQ(array, array_of(1, 2, 3));

    RValue length(Struct_Create());
    length.object()->SetMember("valueOf",
                               method([&](const Args&) { return call("array_resize", array, 1), 3; }));
    EXPECT_EQ(call("array_reverse", array, 0, length), array_of(1));

    array = array_of(1, 2, 3);
    const RValue fails = method([](const Args&) { return call("sqrt", -1); });
    EXPECT_NE(error_of([&] { call("array_sort", array, fails); }), "");
    EXPECT_EQ(array, array_of(1, 2, 3));
}

TEST_F(Arrays, ReportsMisuse) {
    const RValue frozen = array_of(1);
    frozen.array()->immutable = true;
    expect_errors({
        {"array_get", {frozen, 1}, "array_get :: Index [1] out of range [1]"},
        {"array_get", {"a", 0}, "array_get :: argument 0 is not an array 1(00000001)"},
        {"array_set", {array_of(), -1, 0}, "array_set :: variable Index [-1] out of range [0]"},
        {"array_set_2D_pre", {array_of(), 0}, "array_set_2d_pre :: takes 4 arguments"},
        {"array_get_2D", {frozen, 0, 0}, "array_get_2D :: first referenced entry is not an array"},
        {"array_pop", {frozen}, "array_pop :: argument 1 cannot be an immutable array"},
        {"array_union", {frozen}, "array_union :: needs at least 2 arguments to operate on"},
        {"array_reduce",
         {array_of(), sum},
         "array_reduce :: called with both empty array and no initial value"},
    });
}

}  // namespace
}  // namespace skl::test
