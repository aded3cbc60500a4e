#include "runtime/core/library/maths.h"

#include <numbers>
#include <set>

#include "runtime/core/library/random.h"
#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

using Maths = CoreTest;
using Random = CoreTest;

TEST_F(Maths, RoundsAndAggregates) {
    expect_results({
        {"round", {2.5}, 2},
        {"round", {3.5}, 4},
        {"round", {-2.5}, -2},
        {"round", {1e300}, 1e300},
        {"sign", {NAN}, -1},
        {"sign", {-0.0}, 0},
        {"frac", {-2.25}, -0.25},
        {"logn", {2, 8}, 3},
        {"median", {4, 1, 3, 2}, 3},
        {"median", {}, 0},
        {"mean", {}, 0},
        {"mean", {1, 2}, 1.5},
        {"max", {"7", 3}, "7"},
        {"min", {RValue::int32(2), 2}, RValue::int32(2)},
        {"clamp", {5, 10, 0}, 0},
        {"arccos", {1.000005}, 0},
        {"darctan2", {1, 0}, 90},
        {"real", {"\u30001.5"}, 1.5},
    });
    expect_errors({
        {"sqrt", {-1}, "Cannot apply sqrt to negative number."},
        {"sqrt", {NAN}, "Cannot apply sqrt to NaN"},
        {"darccos", {1.1}, "Error in function arccos()."},
        {"arcsin", {NAN}, "Error in function arcsin()."},
    });
}

TEST_F(Maths, GeometryIsInSinglePrecisionWithYDownward) {
    expect_results({
        {"point_direction", {0, 0, 10, 0}, 0},
        {"point_direction", {0, 0, 0, -10}, 90},
        {"point_direction", {0, 0, -10, 0}, 180},
        {"point_direction", {0, 0, 10, 10}, 315},
        {"point_direction", {1, 5, 4, 2}, 45},
        {"point_direction", {5, 5, 5, 5}, 0},
        {"point_distance", {0, 0, 1, 1}, std::sqrt(2.0f)},
        {"point_distance_3d", {1, 1, 1, 3, 4, 7}, 7},
        {"lengthdir_x", {10, 90}, 0},
        {"lengthdir_y", {10, 90}, -10},
        {"lengthdir_x", {10, 60}, 4.99999952f},
        {"angle_difference", {10, 350}, 20},
        {"angle_difference", {180, 0}, -180},
        {"dot_product_3d", {1, 2, 3, 4, 5, 6}, 32},
        {"dot_product_normalized", {3, 0, -5, 0}, -1},
    });
}

TEST_F(Maths, EachFunctionIsItsOwn) {
    constexpr double kPi = std::numbers::pi;
    const BuiltinCase cases[] = {
        {"abs", {-2.5}, 2.5},
        {"floor", {-1.5}, -2},
        {"ceil", {-1.5}, -1},
        {"exp", {1}, std::numbers::e},
        {"ln", {std::numbers::e}, 1},
        {"log2", {8}, 3},
        {"log10", {1000}, 3},
        {"power", {2, 3}, 8},
        {"sin", {kPi / 6}, 0.5},
        {"cos", {kPi / 3}, 0.5},
        {"tan", {kPi / 4}, 1},
        {"dsin", {30}, 0.5},
        {"dcos", {60}, 0.5},
        {"dtan", {45}, 1},
        {"darcsin", {0.5}, 30},
        {"arctan", {1}, kPi / 4},
        {"darctan", {1}, 45},
        {"arctan2", {1, 0}, kPi / 2},
        {"degtorad", {180}, kPi},
        {"radtodeg", {kPi}, 180},
        {"lerp", {2, 4, 1.5}, 5},
        {"dot_product", {1, 2, 3, 4}, 11},
        {"dot_product_normalised", {3, 4, 6, 8}, 1},
        {"dot_product_3d_normalised", {1, 2, 2, 2, 4, 4}, 1},
        {"dot_product_3d_normalized", {1, 0, 0, 0, 1, 0}, 0},
    };
    for (const BuiltinCase& each : cases)
        EXPECT_NEAR(call_on(&GlobalObject(), each.name, each.arguments).real(), each.expected.real(), 1e-12)
            << describe(each);
}

TEST_F(Maths, ColoursAreMixedAndTakenApart) {
    expect_results({{"make_colour_rgb", {1, 2, 3}, 0x030201},
                    {"make_color_rgb", {300, 0, 0}, 300},
                    {"make_colour_hsv", {85, 255, 255}, 0x00FF00},
                    {"make_color_hsv", {0, 0, 128}, 0x808080},
                    {"merge_colour", {0x0000FF, 0xFF0000, 0.2}, 0x3300CC}});
    for (const std::string spelling : {"color_get_", "colour_get_"}) {
        const auto part = [&](const char* name, int colour) { return call(spelling + name, colour); };
        EXPECT_EQ(array_of(part("red", 0x030201), part("green", 0x030201), part("blue", 0x030201)),
                  array_of(1, 2, 3));
        EXPECT_EQ(array_of(part("hue", 0x008000), part("saturation", 0x008000), part("value", 0x008000)),
                  array_of(85, 255, 128));
    }
}

TEST_F(Maths, EpsilonStaysBetweenZeroAndOne) {
    for (const double epsilon : {0.0, 1.0, -0.5}) {
        call("math_set_epsilon", epsilon);
        EXPECT_EQ(call("math_get_epsilon"), RValue(1e-11));
    }
}

TEST_F(Random, GivesTheKnownSequence) {
    EXPECT_EQ(Random_SaveState().words[0], 38u);
    Random_Seed(12345);
    const RandomState start = Random_SaveState();
    EXPECT_EQ(Random_Next(), 2670599112u);
    for (int i = 1; i < 999; ++i) Random_Next();
    EXPECT_EQ(Random_Next(), 3966380798u);

    Random_RestoreState(start);
    EXPECT_DOUBLE_EQ(call("random", 10).real(), 6.217973101884127);
    Random_RestoreState(start);
    EXPECT_EQ(Math_IRandomRange(1000, 1), ((uint64_t{3933051648} << 32 | 2670599112) & INT64_MAX) % 1000 + 1);
}

TEST_F(Random, EachDrawTakesAFixedNumberOfOutputs) {
    const BuiltinCase draws[] = {
        {"random", {0}, 1},
        {"random_range", {3, 3}, 1},
        {"choose", {7}, 1},
        {"choose", {}, 0},
        {"irandom", {0}, 2},
        {"irandom_range", {RValue::int64(INT64_MIN), RValue::int64(INT64_MAX)}, 2},
        {"array_shuffle", {array_of(1, 2, 3)}, 48},
        {"array_shuffle_ext", {array_of(1, 2, 3), 1}, 32},
    };
    for (const BuiltinCase& draw : draws) {
        Random_Seed(1);
        for (int i = 0; i < draw.expected.real(); ++i) Random_Next();
        const RandomState expected = Random_SaveState();
        Random_Seed(1);
        call_on(&GlobalObject(), draw.name, draw.arguments);
        EXPECT_EQ(Random_SaveState(), expected) << draw.name;
    }
}

TEST_F(Random, WholeNumbersIncludeBothEnds) {
    std::set<double> drawn;
    for (int i = 0; i < 200; ++i) drawn.insert({Math_IRandom(-2), Math_IRandomRange(5, 3)});
    EXPECT_THAT(drawn, testing::ElementsAre(-2, -1, 0, 3, 4, 5));
}

TEST_F(Random, TheSeedCanBeOverriddenAndLocked) {
    Random_OverrideSeed(77);
    call("random_set_seed", 4294967295.0);
    EXPECT_EQ(call("random_get_seed"), RValue(4294967295.0));
    EXPECT_EQ(call("randomise"), RValue(77));

    Random_LockSeed(true);
    expect_errors({{"random_set_seed", {1}, "The random number seed is set to be read-only"},
                   {"randomize", {}, "The random number seed is set to be read-only"}});
    EXPECT_EQ(Random_GetSeed(), 77u);
}

}  // namespace
}  // namespace skl::test
