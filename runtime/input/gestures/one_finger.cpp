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

    bool IsHeld() const { return Gesture_IsTouching(device_); }
    float LastMovement() const { return Gesture_InchDistance(previous_, current_); }
    bool IsDragging() const {
        return Age() > Settings().drag_time || LastMovement() > Settings().drag_distance;
    }

    float Speed() const {
        const int64_t elapsed = recogniser_.now - last_update_;
        return elapsed > 0 ? LastMovement() / (static_cast<float>(elapsed) / 1e6f) : 0;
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
        if (IsHeld()) previous_ = std::exchange(current_, Gesture_TouchPosition(device_));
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
        } else if (!IsHeld()) {
            Drop();
        } else if (current_ != previous_) {
            EmitTouch(kGestureDragging);
        }
    }

    void Drop() {
        const bool flick = Speed() > Settings().flick_speed;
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
        if (IsHeld() && !IsDragging()) return;
        finished_ = true;
        if (!IsHeld()) return EmitToThoseUnder(kGestureDoubleTap);
        // While taps are counted, the first tap is still there to do this.
        if (Settings().tap_counting) return;
        StartNextStep<CGestureDrag>(start_);
        EmitTap(1);
    }
};

// Starts when the finger is lifted, and waits for it to return.
class CGestureTap final : public CSingleFingerGesture {
public:
    using CSingleFingerGesture::CSingleFingerGesture;

private:
    void Advance() override { Settings().tap_counting ? AdvanceCounting() : AdvanceWithoutCounting(); }

    bool IsTooLate() const { return Age() > Settings().double_tap_time; }
    bool IsNearStart() const {
        return Gesture_InchDistance(start_, current_) < Settings().double_tap_distance;
    }

    void AdvanceCounting() {
        if (count_ == 0 || (down_again_ && !IsHeld())) {
            EmitTap(++count_);
            down_again_ = false;
            start_time_ = recogniser_.now;
        } else if (down_again_) {
            finished_ = IsDragging();
            if (finished_) StartNextStep<CGestureDrag>(start_);
        } else if (IsTooLate() || (IsHeld() && !IsNearStart())) {
            finished_ = true;
        } else if (IsHeld()) {
            down_again_ = true;
            start_time_ = recogniser_.now;
            if (count_ == 1) StartNextStep<CGestureDoubleTap>(current_);
        }
    }

    // The tap is held back until it is clear that it does not begin a double tap.
    void AdvanceWithoutCounting() {
        if (!IsTooLate() && !IsHeld()) return;
        finished_ = true;
        if (IsTooLate() || !IsNearStart()) return EmitTap(1);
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
        if (IsHeld() && !IsDragging()) return;
        finished_ = true;
        if (IsHeld()) return StartNextStep<CGestureDrag>(start_);
        recogniser_.gestures.push_back(std::make_unique<CGestureTap>(recogniser_, device_, start_, current_));
    }
};

}  // namespace

void Gesture_BeginTouch(Recogniser& recogniser, int device) {
    const ScreenPoint position = Gesture_TouchPosition(device);
    recogniser.gestures.push_back(std::make_unique<CGestureUnknown>(recogniser, device, position, position));
}

}  // namespace skl
