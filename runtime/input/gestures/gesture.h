// The parts of the recogniser: a touch's history, the base of all gestures, and the state that they share.
#pragma once

#include <deque>
#include <list>
#include <memory>
#include <string>

#include "runtime/input/gestures/recogniser.h"

namespace skl {

class CGesture;

struct TouchSample {
    int64_t time;
    ScreenPoint position;
};

// One finger, from the step in which it comes down.
struct TouchTracker {
    ScreenPoint latest() const { return samples.back().position; }

    int device;
    ScreenPoint first;
    std::deque<TouchSample> samples = {};  // one a step, the latest last
    bool ended = false;
};
using Tracker = std::shared_ptr<TouchTracker>;

struct Recogniser {
    GestureSettings settings;
    std::vector<Tracker> trackers;
    // A gesture that is added at the back is updated in the same step, one at the front in the next.
    std::list<std::unique_ptr<CGesture>> gestures;
    std::vector<GestureEvent> events;
    int next_id = 0;

    // Of the running step.
    GestureWorld* world = nullptr;
    int64_t now = 0;
};

class CGesture {
public:
    explicit CGesture(Recogniser& recogniser)
        : recogniser_(recogniser), id_(recogniser.next_id++), start_time_(recogniser.now) {}
    virtual ~CGesture() = default;

    virtual void Update() = 0;
    virtual bool UsesDevice(int device) const = 0;
    virtual bool UsesTracker(const Tracker&) const { return false; }

    bool finished() const { return finished_; }

protected:
    const GestureSettings& Settings() const { return recogniser_.settings; }
    int64_t Age() const { return recogniser_.now - start_time_; }

    void CollectTargets(std::initializer_list<GestureKind> kinds, ScreenPoint point);

    // Queues an event for the targets. The others add to its map.
    void Emit(GestureKind kind);
    void AddNumber(const std::string& key, double value);
    void AddPoint(const std::string& name, Point point, const std::string& suffix = "");
    // Under the name as a room point, and under "raw" and "gui" before the name as the other two kinds.
    void AddPosition(const std::string& name, ScreenPoint point, const std::string& suffix = "");

    Recogniser& recogniser_;
    const int id_;
    int64_t start_time_;
    std::vector<int> targets_;
    int view_ = -1;
    bool finished_ = false;
};

inline Point Gesture_PointOf(ScreenPoint point) {
    return {static_cast<float>(point.x), static_cast<float>(point.y)};
}

bool Gesture_IsTouching(int device);
ScreenPoint Gesture_TouchPosition(int device);
Point Gesture_InchOffset(ScreenPoint from, ScreenPoint to);
float Gesture_InchDistance(ScreenPoint from, ScreenPoint to);

// Starts to follow a touch of which it is not yet known what it will become.
void Gesture_BeginTouch(Recogniser& recogniser, int device);

// These start a gesture for each pair of touches that has begun one.
void Gesture_DetectPinches(Recogniser& recogniser);
void Gesture_DetectRotations(Recogniser& recogniser);

}  // namespace skl
