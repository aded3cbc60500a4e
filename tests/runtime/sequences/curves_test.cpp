#include "runtime/sequences/curves/curve.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using pack::CurveChannel;

class Curves : public SceneTest {
public:
    CAnimCurveChannel& load_channel(CurveChannel channel) {
        game.curves = {{"c_test", {std::move(channel)}}};
        load();
        return *AnimCurve_Get(0)->channels[0];
    }

    static double at(ZVObjectBase& channel, double x) {
        return call("animcurve_channel_evaluate", &channel, x).real();
    }
};

TEST_F(Curves, AreEvaluatedBetweenTheirSamples) {
    const struct {
        CurveChannel channel;
        std::vector<Point> expected;
    } cases[] = {
        {{{{0, 0}, {1, 10}}}, {{0.5, 5}, {-3, 0}, {7, 10}}},
        {{{{0.25, 1}, {0.5, 2}, {0.75, 0}}, CurveChannel::Type{3}}, {{0, 0}, {0.625, 1}, {1, -2}}},
        {{{{0.5, 3}, {0.5, 9}}}, {{0, 3}, {1, 3}}},
        {{{{0.5, 3}}}, {{0.9, 3}}},
        {{}, {{0.9, 0}}},
        // With these handles x is t, and the value is 12 t (1 - t).
        {{{{0, 0, 0, 0, 1 / 3.f, 4}, {1, 0, -1 / 3.f, 4}}, CurveChannel::kBezier},
         {{0.25, 2.25}, {0.5, 3}, {1, 0}}},
        {{{{0, 0}, {1, 8}}, CurveChannel::kBezier, -1}, {{0, 8}}},
        {{{{0, -20}, {0.5, 80}, {1, -20}}, CurveChannel::kCatmullRom, INT32_MAX},
         {{0, -20}, {0.5, 80}, {1, -20}}},
    };
    for (const auto& [record, expected] : cases) {
        CAnimCurveChannel& channel = load_channel(record);
        for (const auto [x, value] : expected) EXPECT_NEAR(at(channel, x), value, 1e-3) << "at " << x;
    }
}

TEST_F(Curves, ASplineRoundsItsPeakAndNeverDoublesBack) {
    CAnimCurveChannel& peak = load_channel({{{0, 0}, {0.5, 100}, {1, 0}}, CurveChannel::kCatmullRom});
    EXPECT_EQ(peak.GetSamples().size(), 33u);
    EXPECT_GT(at(peak, 0.45), 95) << "a straight line gives 90";
    EXPECT_NEAR(at(peak, 0.3), at(peak, 0.7), 1e-3);

    CAnimCurveChannel& step =
        load_channel({{{0, 0}, {0.5, 0}, {0.501, 1}, {1, 1}}, CurveChannel::kCatmullRom});
    EXPECT_TRUE(std::ranges::is_sorted(step.GetSamples(), {}, &Point::x));

    CAnimCurveChannel& lone = load_channel({{{0, 5}}, CurveChannel::kCatmullRom});
    take_console();
    EXPECT_EQ(at(lone, 0), 0);
    EXPECT_EQ(take_console(),
              "Cannot evaluate catmull-rom animation curve, a minimum of 2 points is required");
}

TEST_F(Curves, EveryEditIsNoticed) {
    CAnimCurveChannel& channel = load_channel({{{0, 0}, {1, 10}}});
    ZVObjectBase& end = *get(channel, "points", 1).object();
    for (const int value : {20, 30, 40}) {
        set(end, "value", value);
        if (value == 30) set(channel, "name", "renamed before the edit was seen");
        EXPECT_EQ(at(channel, 0.5), value / 2);
    }
    set(channel, "type", 2);
    EXPECT_EQ(channel.GetSamples().size(), 33u);
    set(channel, "iterations", 2);
    EXPECT_EQ(channel.GetSamples().size(), 5u);
    set(channel, "type", 0);
    set(channel, "points", array_of(&end));
    EXPECT_EQ(at(channel, 0), 40);
}

TEST_F(Curves, ScriptsMakeAndDestroyTheirOwn) {
    CAnimCurveChannel& channel = load_channel({});
    const RValue first = call("animcurve_create"), second = call("animcurve_create");
    set(*second.object(), "name", "c_second");
    set(*second.object(), "channels", array_of(call("animcurve_channel_new")));
    call("animcurve_destroy", first);
    EXPECT_EQ(call("animcurve_create").as<CAnimCurve>()->index, 1);
    expect_results({{"animcurve_exists", {first}, 0},
                    {"animcurve_exists", {second}, 1},
                    {"animcurve_get", {2}, second},
                    {"animcurve_get", {3}, -1},
                    {"asset_get_index", {"c_second"}, 2}});
    expect_errors(
        {{"animcurve_destroy", {0}, "animcurve_destroy() - can't delete a curve created in the IDE"}});

    GC_CollectAll();
    ZVObjectBase& curve = *second.object();
    EXPECT_EQ(error_of([&] { get(curve, "channels", 3); }),
              "Trying to access entry 3 in an array with 1 elements");
    EXPECT_EQ(error_of([&] { set(curve, "channels", array_of(&channel, &curve)); }),
              "Entry 1 in array passed to channels property is not an animation curve channel");
    EXPECT_EQ(error_of([&] { set(channel, "points", call("animcurve_point_new"), 0); }),
              "Can't currently set an individual element of the points property");
    EXPECT_EQ(get(*get(curve, "channels", 0).object(), "iterations"), 16);
}

}  // namespace
}  // namespace skl::test
