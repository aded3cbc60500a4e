// A gain that can move to a new value in a straight line.
#pragma once

#include <algorithm>
#include <cstdint>

#include "runtime/platform/clock.h"

namespace skl {

inline float at_least_zero(float value) { return value > 0 ? value : 0; }

class GainRamp {
public:
    explicit GainRamp(float gain = 1) : current_(gain), start_(gain), target_(gain) {}

    float current() const { return current_; }

    // At once for a time of 0 or less.
    void Set(float target, int milliseconds) {
        start_ = current_;
        target_ = target;
        start_time_ = Timing_GetMicroseconds();
        duration_ = int64_t{milliseconds} * 1000;
        if (duration_ <= 0) current_ = target;
    }

    // Ends exactly on the target: games compare a fade's gain with 0 and 1.
    void Tick(int64_t now) {
        if (current_ == target_) return;
        const float along = static_cast<float>(now - start_time_) / static_cast<float>(duration_);
        current_ = along >= 1 ? target_ : start_ + (target_ - start_) * std::max(along, 0.0f);
    }

private:
    float current_;
    float start_;
    float target_;
    int64_t start_time_ = 0;
    int64_t duration_ = 0;
};

}  // namespace skl
