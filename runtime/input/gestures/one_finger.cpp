// The gestures of one finger. A touch starts as unknown and is replaced by a tap or a drag.
#include <utility>

#include "runtime/input/gestures/gesture.h"

namespace skl {
namespace {

class CSingleFingerGesture : public CGesture {
public:
    CSingleFingerGesture(Recogniser& recogniser, int device, ScreenPoint start, ScreenPoint current)
        : CGesture(recogniser),
          device_(device),
          start_(start),
          previous_(current),
          current_(current),
          last_update_(recogniser.now) {}

    bool UsesDevice(int device) const override { return device == device_; }

    void Update() final {
        TrackMovement();
        Advance();
        last_update_ = recogniser_.now;
    }

protected:
    virtual void Advance() = 0;

    bool held() const { return Gesture_IsTouching(device_); }
    float last_movement() const { return Gesture_InchDistance(previous_, current_); }
    bool drags() const { return age() > settings().drag_time || last_movement() > settings().drag_distance; }

    float speed() const {
        const int64_t elapsed = recogniser_.now - last_update_;
        return elapsed > 0 ? last_movement() / (static_cast<float>(elapsed) / 1e6f) : 0;
    }

    template <typename Successor>
    void StartNextStep(ScreenPoint at) {
        recogniser_.gestures.push_front(std::make_unique<Successor>(recogniser_, device_, at, at));
    }

    void EmitTouch(GestureKind kind) {
        GestureWorld& world = *recogniser_.world;
        Emit(kind);
        AddNumber("touch", device_);
        AddPosition("pos", current_);
        AddPoint("diff", world.to_room(view_, current_) - world.to_room(view_, previous_));
        AddPoint("rawdiff", Gesture_PointOf(current_) - Gesture_PointOf(previous_));
        AddPoint("guidiff", world.to_gui(current_) - world.to_gui(previous_));
        AddPoint("viewstartpos", world.to_room(view_, start_));
        AddPoint("rawstartpos", Gesture_PointOf(start_));
        AddPoint("guistartpos", world.to_gui(start_));
    }

    void EmitToThoseUnder(GestureKind kind) {
        targets_.clear();
        CollectTargets({kind}, current_);
        EmitTouch(kind);
    }

    void EmitTap(int count) {
        EmitToThoseUnder(kGestureTap);
        AddNumber("tapcount", count);
    }

    const int device_;
    const ScreenPoint start_;
    ScreenPoint previous_;
    ScreenPoint current_;

private:
    void TrackMovement() {
        if (held()) previous_ = std::exchange(current_, Gesture_TouchPosition(device_));
        if (view_ < 0) view_ = recogniser_.world->view_at(start_);
    }

    int64_t last_update_;
};

class CGestureDrag final : public CSingleFingerGesture {
public:
    using CSingleFingerGesture::CSingleFingerGesture;

private:
    void Advance() override {
        if (!std::exchange(started_, true)) {
            CollectTargets({kGestureDragStart, kGestureDragging, kGestureDragEnd, kGestureFlick}, start_);
            EmitTouch(kGestureDragStart);
        } else if (!held()) {
            Drop();
        } else if (current_ != previous_) {
            EmitTouch(kGestureDragging);
        }
    }

    void Drop() {
        const bool flick = speed() > settings().flick_speed;
        EmitTouch(kGestureDragEnd);
        AddNumber("isflick", flick);
        if (flick) {
            CollectTargets({kGestureFlick}, current_);
            EmitTouch(kGestureFlick);
        }
        finished_ = true;
    }

    bool started_ = false;
};

// The second touch of a double tap.
class CGestureDoubleTap final : public CSingleFingerGesture {
public:
    using CSingleFingerGesture::CSingleFingerGesture;

private:
    void Advance() override {
        if (held() && !drags()) return;
        finished_ = true;
        if (!held()) return EmitToThoseUnder(kGestureDoubleTap);
        // While taps are counted, the first tap is still there to do this.
        if (settings().tap_counting) return;
        StartNextStep<CGestureDrag>(start_);
        EmitTap(1);
    }
};

// Starts when the finger is lifted, and waits for it to return.
class CGestureTap final : public CSingleFingerGesture {
public:
    using CSingleFingerGesture::CSingleFingerGesture;

private:
    void Advance() override { settings().tap_counting ? AdvanceCounting() : AdvanceWithoutCounting(); }

    bool too_late() const { return age() > settings().double_tap_time; }
    bool near_start() const {
        return Gesture_InchDistance(start_, current_) < settings().double_tap_distance;
    }

    void AdvanceCounting() {
        if (count_ == 0 || (down_again_ && !held())) {
            EmitTap(++count_);
            down_again_ = false;
            start_time_ = recogniser_.now;
        } else if (down_again_) {
            finished_ = drags();
            if (finished_) StartNextStep<CGestureDrag>(start_);
        } else if (too_late() || (held() && !near_start())) {
            finished_ = true;
        } else if (held()) {
            down_again_ = true;
            start_time_ = recogniser_.now;
            if (count_ == 1) StartNextStep<CGestureDoubleTap>(current_);
        }
    }

    // The tap is held back until it is clear that it does not begin a double tap.
    void AdvanceWithoutCounting() {
        if (!too_late() && !held()) return;
        finished_ = true;
        if (too_late() || !near_start()) return EmitTap(1);
        StartNextStep<CGestureDoubleTap>(current_);
    }

    int count_ = 0;
    bool down_again_ = false;
};

class CGestureUnknown final : public CSingleFingerGesture {
public:
    using CSingleFingerGesture::CSingleFingerGesture;

private:
    void Advance() override {
        if (held() && !drags()) return;
        finished_ = true;
        if (held()) return StartNextStep<CGestureDrag>(start_);
        recogniser_.gestures.push_back(std::make_unique<CGestureTap>(recogniser_, device_, start_, current_));
    }
};

}  // namespace

void Gesture_BeginTouch(Recogniser& recogniser, int device) {
    const ScreenPoint position = Gesture_TouchPosition(device);
    recogniser.gestures.push_back(std::make_unique<CGestureUnknown>(recogniser, device, position, position));
}

}  // namespace skl
