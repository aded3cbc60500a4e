// What effects are built from: values that glide, delays and an oscillator.
#pragma once

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "runtime/base/numeric.h"

namespace skl::dsp {

inline constexpr int kGlideFrames = 720;

inline float crossfade(float dry, float wet, float mix) { return (1 - mix) * dry + mix * wet; }

// A tail that fades for ever ends in denormal numbers, which are very slow.
inline float flushed(float sample) { return std::fabs(sample) < 1e-20f ? 0 : sample; }

// Follows its target in a straight line.
class LinearRamp {
public:
    explicit LinearRamp(float value) : target_(value), current_(value) {}

    float next(float target) {
        if (target != target_) {
            target_ = target;
            remaining_ = kGlideFrames;
            step_ = (target - current_) / kGlideFrames;
        }
        if (remaining_ > 0) current_ = --remaining_ > 0 ? current_ + step_ : target_;
        return current_;
    }

private:
    float target_;
    float current_;
    float step_ = 0;
    int remaining_ = 0;
};

// Follows its target exponentially.
class OnePole {
public:
    explicit OnePole(float value) : current_(value) {}
    float next(float target) { return current_ = flushed(kKeep * current_ + (1 - kKeep) * target); }

private:
    static constexpr float kKeep = 0.9913113f;  // exp(-2 pi / kGlideFrames)
    float current_;
};

// A ring of samples: the oldest is the one that the next push replaces.
class DelayLine {
public:
    explicit DelayLine(size_t length) : samples_(length) {}

    float oldest() const { return samples_[next_]; }
    // Age 0 is the newest sample.
    float at(size_t age) const { return samples_[(next_ + 2 * samples_.size() - 1 - age) % samples_.size()]; }
    void push(float sample) {
        samples_[next_] = flushed(sample);
        if (++next_ == samples_.size()) next_ = 0;
    }

private:
    std::vector<float> samples_;
    size_t next_ = 0;
};

class Reverb1Comb {
public:
    explicit Reverb1Comb(size_t length) : line_(length) {}

    float next(float input, float feedback, float damping) {
        const float output = line_.oldest();
        filtered_ = flushed(crossfade(output, filtered_, damping));
        line_.push(input + filtered_ * feedback);
        return output;
    }

private:
    DelayLine line_;
    float filtered_ = 0;
};

class Reverb1Allpass {
public:
    explicit Reverb1Allpass(size_t length) : line_(length) {}

    float next(float input) {
        const float delayed = line_.oldest();
        line_.push(input + delayed * kFeedback);
        return delayed - input;
    }

private:
    static constexpr float kFeedback = 0.5f;
    DelayLine line_;
};

// A slow wave between 0 and 1.
class WavetableLFO {
public:
    enum Shape { kRampDown, kRampUp, kSine, kSquare, kTriangle, kShapeCount };

    void SetPhaseOffset(float offset) {
        phase_ += offset - offset_;
        phase_ -= std::floor(phase_);
        offset_ = offset;
    }

    float Next(int shape, float cycles_per_frame) {
        const float place = phase_ * kEntries;
        const int entry = to_int(place);
        const float a = kTables[shape][entry % kEntries];
        const float b = kTables[shape][(entry + 1) % kEntries];
        phase_ += cycles_per_frame;
        if (phase_ >= 1) phase_ -= 1;
        return a + (b - a) * (place - static_cast<float>(entry));
    }

private:
    static constexpr int kEntries = 512;

    static inline const auto kTables = [] {
        std::array<std::array<float, kEntries>, kShapeCount> tables;
        for (int entry = 0; entry < kEntries; ++entry) {
            const float x = static_cast<float>(entry) / kEntries;
            tables[kRampDown][entry] = 1 - x;
            tables[kRampUp][entry] = x;
            tables[kSine][entry] = (1 - std::cos(2 * std::numbers::pi_v<float> * x)) / 2;
            tables[kSquare][entry] = x < 0.5f ? 0 : 1;
            tables[kTriangle][entry] = x < 0.5f ? 2 * x : 2 - 2 * x;
        }
        return tables;
    }();

    float phase_ = 0;
    float offset_ = 0;
};

}  // namespace skl::dsp
