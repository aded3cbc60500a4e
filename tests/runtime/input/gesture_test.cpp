#include <cmath>

#include "runtime/base/numeric.h"
#include "runtime/input/gestures/recogniser.h"
#include "runtime/platform/clock.h"
#include "tests/runtime/input/input_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;

// The room is the window at half its size.
class Gestures : public InputTest, public GestureWorld {
protected:
    Gestures() { Timing_SetClock(&clock_); }
    ~Gestures() override {
        Gesture_Shutdown();
        Timing_SetClock(nullptr);
    }

    void step(int steps = 1) {
        for (int i = 0; i < steps; ++i) {
            clock_.advance(20'000);
            frame();
            Gesture_Step(*this);
        }
    }

    void touch(int x, int y, int device = 1) { IO_OnTouch(device, true, {x, y}); }
    void lift(int device = 1) { IO_OnTouch(device, false, IO_Frame().mice[device].position); }

    void tap() {
        touch(100, 100);
        step();
        lift();
        step();
    }

    double last(GestureKind kind, const char* key) { return data_.at({kind, key}); }

    std::vector<GestureKind> seen;

private:
    int view_at(ScreenPoint) override { return -1; }
    Point to_room(int, ScreenPoint point) override { return {point.x / 2.0f, point.y / 2.0f}; }
    Point to_gui(ScreenPoint point) override { return {point.x + 0.5f, point.y + 0.5f}; }
    void collect_targets(GestureKind, ScreenPoint, std::vector<int>&) override {}

    void dispatch(const GestureEvent& event) override {
        seen.push_back(event.kind);
        for (const DS_MapEntry* entry : DS_Map_Get(event.map)->Entries()) {
            data_[{event.kind, entry->key.text()}] = entry->value.real();
        }
    }

    ManualClock clock_;
    std::map<std::pair<GestureKind, std::string>, double> data_;
};

TEST_F(Gestures, EachSettingReadsBack) {
    const std::string settings[] = {
        "drag_time",      "drag_distance",       "flick_speed",      "double_tap_time", "double_tap_distance",
        "pinch_distance", "pinch_angle_towards", "pinch_angle_away", "rotate_time",     "rotate_angle"};
    EXPECT_EQ(call("gesture_get_tap_count"), 1);
    for (size_t i = 0; i < std::size(settings); ++i) call("gesture_" + settings[i], i + 0.5);
    for (size_t i = 0; i < std::size(settings); ++i)
        EXPECT_EQ(call("gesture_get_" + settings[i]), i + 0.5) << settings[i];
    call("gesture_tap_count", false);
    EXPECT_EQ(call("gesture_get_tap_count"), 0);
}

TEST_F(Gestures, TapsAreCounted) {
    tap();
    EXPECT_THAT(seen, ElementsAre(kGestureTap));
    tap();
    step(20);
    EXPECT_THAT(seen, ElementsAre(kGestureTap, kGestureDoubleTap, kGestureTap));
    EXPECT_EQ(last(kGestureTap, "tapcount"), 2);
    EXPECT_EQ(last(kGestureTap, "posX"), 50);
    EXPECT_EQ(last(kGestureTap, "guistartposY"), 100.5);
    EXPECT_EQ(DS_GetUsage(DsKind::Map).count, 0);
}

TEST_F(Gestures, WithoutCountingATapWaitsForASecondOne) {
    call("gesture_tap_count", false);
    tap();
    tap();
    step(20);
    tap();
    EXPECT_THAT(seen, ElementsAre(kGestureDoubleTap));
    step(6);
    EXPECT_THAT(seen, ElementsAre(kGestureDoubleTap, kGestureTap));
}

TEST_F(Gestures, HoldingStillStartsADragAndAFastReleaseFlicks) {
    call("gesture_drag_time", 0.25);
    EXPECT_EQ(call("gesture_get_drag_time"), RValue(0.25));
    touch(100, 100);
    step(14);
    EXPECT_THAT(seen, testing::IsEmpty());
    step();
    touch(110, 100);
    step();
    lift();
    step();
    EXPECT_THAT(seen, ElementsAre(kGestureDragStart, kGestureDragging, kGestureDragEnd, kGestureFlick));
    EXPECT_EQ(last(kGestureDragging, "diffX"), 5);
    EXPECT_EQ(last(kGestureDragEnd, "isflick"), 1);
}

TEST_F(Gestures, SpreadingTwoFingersPinchesOut) {
    for (const int spread : {10, 25, 50, 100}) {
        touch(200 - spread, 100, 1);
        touch(200 + spread, 100, 2);
        step();
    }
    lift(2);
    step();
    std::erase_if(seen, [](GestureKind kind) { return kind < kGesturePinchStart; });
    EXPECT_THAT(seen, ElementsAre(kGesturePinchStart, kGesturePinchOut, kGesturePinchEnd));
    EXPECT_FLOAT_EQ(last(kGesturePinchOut, "relativescale"), 2);
    EXPECT_EQ(last(kGesturePinchOut, "rawmidpointX"), 200);
}

TEST_F(Gestures, CirclingOneFingerRotates) {
    touch(1000, 1000, 1);
    for (int degrees = -20; degrees <= 20; degrees += 2) {
        const double angle = degrees * M_PI / 180;
        touch(1000 + round_to_int(900 * std::sin(angle)), 1000 - round_to_int(900 * std::cos(angle)), 2);
        step();
    }
    lift(1);
    step();
    EXPECT_EQ(std::ranges::count(seen, kGestureRotateStart), 1);
    EXPECT_EQ(std::ranges::count(seen, kGesturePinchStart), 0);
    EXPECT_NEAR(last(kGestureRotating, "relativeangle"), -2, 0.1);
    EXPECT_NEAR(last(kGestureRotateEnd, "absoluteangle"), -22, 0.1);
}

}  // namespace
}  // namespace skl::test
