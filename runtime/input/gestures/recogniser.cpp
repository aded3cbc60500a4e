#include "runtime/input/gestures/recogniser.h"

#include <algorithm>

#include "runtime/input/gestures/gesture.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/platform/clock.h"
#include "runtime/storage/ds/map.h"

namespace skl {
namespace {

constexpr size_t kMostSamples = 64;

Recogniser g_recogniser;

void drop_events() {
    for (const GestureEvent& event : g_recogniser.events) {
        if (DS_Map_Get(event.map)) DS_Map_Destroy(event.map);
    }
    g_recogniser.events.clear();
}

void track_touches() {
    std::erase_if(g_recogniser.trackers, [](const Tracker& tracker) { return tracker->ended; });
    for (int device = 0; device < kMouseDevices; ++device) {
        const auto follows = [&](const Tracker& tracker) { return tracker->device == device; };
        if (!Gesture_IsTouching(device) || std::ranges::any_of(g_recogniser.trackers, follows)) continue;
        g_recogniser.trackers.push_back(
            std::make_shared<TouchTracker>(TouchTracker{device, Gesture_TouchPosition(device)}));
    }
    for (const Tracker& tracker : g_recogniser.trackers) {
        tracker->ended = !Gesture_IsTouching(tracker->device);
        if (!tracker->ended)
            tracker->samples.push_back({g_recogniser.now, Gesture_TouchPosition(tracker->device)});
        if (tracker->samples.size() > kMostSamples) tracker->samples.pop_front();
    }
}

void begin_new_touches() {
    for (int device = 0; device < kMouseDevices; ++device) {
        const auto uses = [&](const auto& gesture) { return gesture->UsesDevice(device); };
        if (Gesture_IsTouching(device) && std::ranges::none_of(g_recogniser.gestures, uses))
            Gesture_BeginTouch(g_recogniser, device);
    }
}

}  // namespace

GestureSettings& Gesture_Settings() { return g_recogniser.settings; }

void Gesture_Step(GestureWorld& world) {
    drop_events();
    g_recogniser.world = &world;
    g_recogniser.now = Timing_GetMicroseconds();
    track_touches();
    for (const auto& gesture : g_recogniser.gestures) gesture->Update();
    for (const GestureEvent& event : g_recogniser.events) world.dispatch(event);
    g_recogniser.gestures.remove_if([](const auto& gesture) { return gesture->finished(); });
    begin_new_touches();
    Gesture_DetectPinches(g_recogniser);
    Gesture_DetectRotations(g_recogniser);
}

void Gesture_Shutdown() {
    drop_events();
    g_recogniser = {};
}

}  // namespace skl
