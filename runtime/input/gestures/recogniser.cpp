#include "runtime/input/gestures/recogniser.h"

#include <algorithm>

#include "runtime/input/gestures/gesture.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/platform/clock.h"
#include "runtime/storage/ds/map.h"

namespace skl {
namespace {

constexpr size_t kMostSamples = 64;

Recogniser g;

void drop_events() {
    for (const GestureEvent& event : g.events) {
        if (DS_Map_Get(event.map)) DS_Map_Destroy(event.map);
    }
    g.events.clear();
}

void track_touches() {
    std::erase_if(g.trackers, [](const Tracker& tracker) { return tracker->ended; });
    for (int device = 0; device < kMouseDevices; ++device) {
        const auto follows = [&](const Tracker& tracker) { return tracker->device == device; };
        if (!Gesture_IsTouching(device) || std::ranges::any_of(g.trackers, follows)) continue;
        g.trackers.push_back(
            std::make_shared<TouchTracker>(TouchTracker{device, Gesture_TouchPosition(device)}));
    }
    for (const Tracker& tracker : g.trackers) {
        tracker->ended = !Gesture_IsTouching(tracker->device);
        if (!tracker->ended) tracker->samples.push_back({g.now, Gesture_TouchPosition(tracker->device)});
        if (tracker->samples.size() > kMostSamples) tracker->samples.pop_front();
    }
}

void begin_new_touches() {
    for (int device = 0; device < kMouseDevices; ++device) {
        const auto uses = [&](const auto& gesture) { return gesture->UsesDevice(device); };
        if (Gesture_IsTouching(device) && std::ranges::none_of(g.gestures, uses))
            Gesture_BeginTouch(g, device);
    }
}

}  // namespace

GestureSettings& Gesture_Settings() { return g.settings; }

void Gesture_Step(GestureWorld& world) {
    drop_events();
    g.world = &world;
    g.now = Timing_GetMicroseconds();
    track_touches();
    for (const auto& gesture : g.gestures) gesture->Update();
    for (const GestureEvent& event : g.events) world.dispatch(event);
    g.gestures.remove_if([](const auto& gesture) { return gesture->finished(); });
    begin_new_touches();
    Gesture_DetectPinches(g);
    Gesture_DetectRotations(g);
}

void Gesture_Shutdown() {
    drop_events();
    g = {};
}

}  // namespace skl
