// Turns touches into taps, drags, flicks, pinches and rotations. A touch is button 1 of a mouse device.
// Distances are in inches and times in microseconds.
#pragma once

#include <cstdint>
#include <vector>

#include "runtime/base/vector.h"
#include "runtime/platform/window.h"

namespace skl {

struct GestureSettings {
    int64_t drag_time = 160'000;
    float drag_distance = 0.1f;
    float flick_speed = 2;  // inches a second
    int64_t double_tap_time = 100'000;
    float double_tap_distance = 0.1f;
    float pinch_distance = 0.1f;
    float pinch_angle_towards = 45;  // all angles in degrees
    float pinch_angle_away = 45;
    float pinch_opposition_angle = 45;
    float rotate_angle = 5;
    int64_t rotate_time = 160'000;
    bool tap_counting = true;
};
GestureSettings& Gesture_Settings();

// Also the subtype of the event for the instances under the gesture.
enum GestureKind : int {
    kGestureTap,
    kGestureDoubleTap,
    kGestureDragStart,
    kGestureDragging,
    kGestureDragEnd,
    kGestureFlick,
    kGesturePinchStart,
    kGesturePinchIn,
    kGesturePinchOut,
    kGesturePinchEnd,
    kGestureRotateStart,
    kGestureRotating,
    kGestureRotateEnd,
    kGestureKinds,
};

struct GestureEvent {
    GestureKind kind;
    int map;                   // describes the event, and lives until the next step
    std::vector<int> targets;  // instance ids
};

// What the recogniser needs of the room. Points that it passes are in the window.
class GestureWorld {
public:
    virtual ~GestureWorld() = default;

    // The topmost view there, or -1.
    virtual int view_at(ScreenPoint point) = 0;
    virtual Point to_room(int view, ScreenPoint point) = 0;
    virtual Point to_gui(ScreenPoint point) = 0;
    // Adds those instances at the point that have the event and are not listed yet.
    virtual void collect_targets(GestureKind kind, ScreenPoint point, std::vector<int>& ids) = 0;
    virtual void dispatch(const GestureEvent& event) = 0;
};

void Gesture_Step(GestureWorld& world);

// Ends all gestures, drops their pending events and restores the settings.
void Gesture_Shutdown();

}  // namespace skl
