// The gestures of two fingers: pinching and rotating. A pair of touches can do both at once.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "runtime/input/gestures/gesture.h"

namespace skl {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kDegree = kPi / 180;
constexpr float kStillInches = 0.001f;

float length(Point offset) { return std::hypot(offset.x, offset.y); }

// Of the angle between the two; 0 when either has no length.
float cosine(Point a, Point b) {
    const float lengths = length(a) * length(b);
    return lengths > 0 ? Point_Dot(a, b) / lengths : 0;
}

// From straight down, growing anticlockwise on the screen.
float direction(ScreenPoint from, ScreenPoint to) {
    const Point offset = Gesture_InchOffset(from, to);
    return std::atan2(offset.x, offset.y);
}

float shortest_turn(float from, float to) { return std::remainder(to - from, 2 * kPi); }

class CTwoFingerGesture : public CGesture {
public:
    CTwoFingerGesture(Recogniser& recogniser, Tracker first, Tracker second)
        : CGesture(recogniser), first_(std::move(first)), second_(std::move(second)) {}

    bool UsesDevice(int device) const override {
        return first_->device == device || second_->device == device;
    }
    bool UsesTracker(const Tracker& tracker) const override {
        return tracker == first_ || tracker == second_;
    }

    void Update() final {
        if (!std::exchange(started_, true)) {
            view_ = recogniser_.world->view_at(Midpoint());
            return Begin();
        }
        finished_ = first_->ended || second_->ended;
        finished_ ? End() : Move();
    }

protected:
    virtual void Begin() = 0;
    virtual void Move() = 0;
    virtual void End() = 0;

    ScreenPoint Midpoint() const {
        return {std::midpoint(first_->latest().x, second_->latest().x),
                std::midpoint(first_->latest().y, second_->latest().y)};
    }

    void EmitTouches(GestureKind kind) {
        Emit(kind);
        AddNumber("touch1", first_->device);
        AddNumber("touch2", second_->device);
        AddPosition("pos", first_->latest(), "1");
        AddPosition("pos", second_->latest(), "2");
    }

    const Tracker first_;
    const Tracker second_;

private:
    bool started_ = false;
};

class CGesturePinch final : public CTwoFingerGesture {
public:
    using CTwoFingerGesture::CTwoFingerGesture;

    // The fingers move along the line between them, and not both the same way.
    static bool HasBegun(const Recogniser& recogniser, const TouchTracker& a, const TouchTracker& b) {
        const GestureSettings& limits = recogniser.settings;
        const Point moved_a = Gesture_InchOffset(a.first, a.latest());
        const Point moved_b = Gesture_InchOffset(b.first, b.latest());
        if (std::max(length(moved_a), length(moved_b)) <= std::fabs(limits.pinch_distance)) return false;

        const auto pinches = [&](Point moved, const TouchTracker& finger, const TouchTracker& other) {
            const float towards = cosine(moved, Gesture_InchOffset(finger.latest(), other.latest()));
            return towards > std::cos(limits.pinch_angle_towards * kDegree) ||
                   towards < -std::cos(limits.pinch_angle_away * kDegree);
        };
        if (length(moved_a) < kStillInches) return pinches(moved_b, b, a);
        if (length(moved_b) < kStillInches) return pinches(moved_a, a, b);
        return cosine(moved_a, moved_b) < -std::cos(limits.pinch_opposition_angle * kDegree) &&
               (pinches(moved_a, a, b) || pinches(moved_b, b, a));
    }

private:
    float Distance() const { return Gesture_InchDistance(first_->latest(), second_->latest()); }

    void EmitScales(GestureKind kind, float relative, float absolute) {
        EmitTouches(kind);
        AddPosition("midpoint", Midpoint());
        AddNumber("relativescale", relative);
        AddNumber("absolutescale", absolute);
    }

    void Begin() override {
        CollectTargets({kGesturePinchIn, kGesturePinchOut, kGesturePinchStart, kGesturePinchEnd}, Midpoint());
        initial_ = previous_ = Distance();
        EmitScales(kGesturePinchStart, 1, 1);
    }

    void Move() override {
        const float now = Distance();
        const float before = std::exchange(previous_, now);
        if (before == 0 || now == before) return;
        EmitScales(now > before ? kGesturePinchOut : kGesturePinchIn, now / before,
                   initial_ > 0 ? now / initial_ : 1);
    }

    void End() override { EmitScales(kGesturePinchEnd, 1, 1); }

    float initial_ = 0;
    float previous_ = 0;
};

class CGestureRotate final : public CTwoFingerGesture {
public:
    using CTwoFingerGesture::CTwoFingerGesture;

    // The line between the fingers has turned one way, and far enough, within the rotate time.
    static bool HasBegun(const Recogniser& recogniser, const TouchTracker& a, const TouchTracker& b) {
        float angle = direction(a.latest(), b.latest());
        float total = 0;
        for (auto at_a = a.samples.rbegin(), at_b = b.samples.rbegin();
             at_a != a.samples.rend() && at_b != b.samples.rend(); ++at_a, ++at_b) {
            const float later = std::exchange(angle, direction(at_a->position, at_b->position));
            const float before = std::exchange(total, total + shortest_turn(angle, later));
            if (before * total < 0) return false;
            if (recogniser.now - at_a->time >= recogniser.settings.rotate_time) {
                return std::fabs(total) > recogniser.settings.rotate_angle * kDegree;
            }
        }
        return false;
    }

private:
    float Angle() const { return direction(first_->latest(), second_->latest()); }

    void EmitTurn(GestureKind kind, float turn) {
        total_ += turn;
        EmitTouches(kind);
        AddPosition("pivot", Midpoint());
        AddNumber("relativeangle", turn / kDegree);
        AddNumber("absoluteangle", total_ / kDegree);
    }

    void Begin() override {
        CollectTargets({kGestureRotating, kGestureRotateStart, kGestureRotateEnd}, Midpoint());
        previous_ = Angle();
        EmitTurn(kGestureRotateStart, 0);
    }

    void Move() override {
        const float before = std::exchange(previous_, Angle());
        if (previous_ != before) EmitTurn(kGestureRotating, shortest_turn(before, previous_));
    }

    void End() override { EmitTurn(kGestureRotateEnd, 0); }

    float previous_ = 0;
    float total_ = 0;
};

template <typename Gesture>
void detect(Recogniser& recogniser) {
    const std::vector<Tracker>& trackers = recogniser.trackers;
    for (auto a = trackers.begin(); a != trackers.end(); ++a) {
        for (auto b = a + 1; b != trackers.end(); ++b) {
            const auto is_in_the_way = [&](const std::unique_ptr<CGesture>& other) {
                const int shared = other->UsesTracker(*a) + other->UsesTracker(*b);
                return shared == 1 || (shared == 2 && dynamic_cast<Gesture*>(other.get()));
            };
            if ((*a)->ended || (*b)->ended || std::ranges::any_of(recogniser.gestures, is_in_the_way))
                continue;
            if (!Gesture::HasBegun(recogniser, **a, **b)) continue;
            recogniser.gestures.push_back(std::make_unique<Gesture>(recogniser, *a, *b));
        }
    }
}

}  // namespace

void Gesture_DetectPinches(Recogniser& recogniser) { detect<CGesturePinch>(recogniser); }
void Gesture_DetectRotations(Recogniser& recogniser) { detect<CGestureRotate>(recogniser); }

}  // namespace skl
