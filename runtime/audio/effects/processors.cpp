// The signal processing of the seven effects. Most keep running while bypassed, so that they come back in
// step.
#include <algorithm>

#include "runtime/audio/effects/effect.h"
#include "runtime/audio/effects/parts.h"

namespace skl {
namespace {

using namespace dsp;

template <typename State>
using PerChannel = std::array<State, kMostOutputChannels>;

class GainEffect final : public AudioEffect {
public:
    using AudioEffect::AudioEffect;

    void Process(float* samples, int channels, int frames) override {
        if (IsBypassed()) return;
        for (float& sample : std::span(samples, channels * frames)) sample *= GetParam(kGain);
    }

private:
    enum { kGain = 1 };
};

// Holds each sample for `factor` frames, and rounds it to `resolution` bits.
class BitcrusherEffect final : public AudioEffect {
public:
    using AudioEffect::AudioEffect;

    void Process(float* samples, int channels, int frames) override {
        const float levels = std::ldexp(1.0f, to_int(GetParam(kResolution)) - 1);
        for (int frame = 0; frame < frames; ++frame, samples += channels) {
            const float gain = gain_.next(GetParam(kGain));
            const float mix = mix_.next(GetParam(kMix));
            for (int channel = 0; channel < channels; ++channel) {
                float& held = held_[channel];
                if (counter_ == 0) held = std::clamp(gain * samples[channel], -1.0f, 1.0f);
                if (IsBypassed()) continue;
                const float scale = held > 0 ? levels - 1 : levels;
                held = std::round(scale * held) / scale;
                samples[channel] = crossfade(samples[channel], held, mix);
            }
            counter_ = (counter_ + 1) % to_int(GetParam(kFactor));
        }
    }

private:
    enum { kGain = 1, kFactor, kResolution, kMix };
    OnePole gain_{GetParam(kGain)};
    LinearRamp mix_{GetParam(kMix)};
    PerChannel<float> held_{};
    int counter_ = 0;
};

class DelayEffect final : public AudioEffect {
public:
    DelayEffect(const AudioEffectParams& params, const SoundFormat& output)
        : AudioEffect(params),
          rate_(static_cast<float>(output.rate)),
          lines_(output.channels, DelayLine(kLongestSeconds * output.rate + 1)) {}

    void Process(float* samples, int channels, int frames) override {
        for (int frame = 0; frame < frames; ++frame, samples += channels) {
            const float delay = rate_ * time_.next(GetParam(kTime));
            const float feedback = feedback_.next(GetParam(kFeedback));
            const float mix = mix_.next(GetParam(kMix));
            const auto age = to_int<uint32_t>(delay);
            for (int channel = 0; channel < channels; ++channel) {
                DelayLine& line = lines_[channel];
                const float newer = line.at(age);
                const float echo = newer + (line.at(age + 1) - newer) * (delay - static_cast<float>(age));
                line.push(samples[channel] + feedback * echo);
                if (!IsBypassed()) samples[channel] = crossfade(samples[channel], echo, mix);
            }
        }
    }

private:
    enum { kTime = 1, kFeedback, kMix };
    static constexpr int kLongestSeconds = 5;
    float rate_;
    std::vector<DelayLine> lines_;
    LinearRamp time_{GetParam(kTime)};
    LinearRamp feedback_{GetParam(kFeedback)};
    LinearRamp mix_{GetParam(kMix)};
};

// A second-order filter in direct form I.
template <bool HighPass>
class BiquadEffect final : public AudioEffect {
public:
    BiquadEffect(const AudioEffectParams& params, const SoundFormat& output)
        : AudioEffect(params), rate_(static_cast<float>(output.rate)) {}

    void Process(float* samples, int channels, int frames) override {
        const float omega = 2 * std::numbers::pi_v<float> * GetParam(kCutoff) / rate_;
        const float cosine = std::cos(omega);
        const float alpha = std::sin(omega) / (2 * GetParam(kQ));
        const float a0 = 1 + alpha;
        const float a1 = -2 * cosine / a0;
        const float a2 = (1 - alpha) / a0;
        const float b0 = (HighPass ? 1 + cosine : 1 - cosine) / 2 / a0;
        const float b1 = HighPass ? -2 * b0 : 2 * b0;
        for (int frame = 0; frame < frames; ++frame, samples += channels) {
            for (int channel = 0; channel < channels; ++channel) {
                History& past = history_[channel];
                const float x = samples[channel];
                const float y = flushed(b0 * x + b1 * past.x1 + b0 * past.x2 - a1 * past.y1 - a2 * past.y2);
                past = {x, past.x1, y, past.y1};
                if (!IsBypassed()) samples[channel] = y;
            }
        }
    }

private:
    enum { kCutoff = 1, kQ };
    struct History {
        float x1, x2, y1, y2;
    };
    float rate_;
    PerChannel<History> history_{};
};

using HPF2Effect = BiquadEffect<true>;
using LPF2Effect = BiquadEffect<false>;

// For each channel, eight combs side by side and then four allpasses in a row.
class Reverb1Effect final : public AudioEffect {
public:
    Reverb1Effect(const AudioEffectParams& params, const SoundFormat& output)
        : AudioEffect(params), rooms_(output.channels) {
        for (int channel = 0; channel < output.channels; ++channel) {
            const size_t spread = channel % 2 * kStereoSpread;
            for (const size_t length : kCombLengths) rooms_[channel].combs.emplace_back(length + spread);
            for (const size_t length : kAllpassLengths)
                rooms_[channel].allpasses.emplace_back(length + spread);
        }
    }

    void Process(float* samples, int channels, int frames) override {
        const float feedback = kLeastFeedback + GetParam(kSize) * kFeedbackRange;
        const float damping = GetParam(kDamp) * kMostDamping;
        for (int frame = 0; frame < frames; ++frame, samples += channels) {
            const float mix = mix_.next(GetParam(kMix));
            for (int channel = 0; channel < channels; ++channel) {
                const float input = samples[channel] * kInputGain;
                float wet = 0;
                for (Reverb1Comb& comb : rooms_[channel].combs) wet += comb.next(input, feedback, damping);
                for (Reverb1Allpass& allpass : rooms_[channel].allpasses) wet = allpass.next(wet);
                if (!IsBypassed()) samples[channel] = crossfade(samples[channel], wet, mix);
            }
        }
    }

private:
    enum { kSize = 1, kDamp, kMix };
    static constexpr size_t kCombLengths[] = {1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617};
    static constexpr size_t kAllpassLengths[] = {556, 441, 341, 225};
    static constexpr size_t kStereoSpread = 23;
    static constexpr float kInputGain = 0.015f;
    static constexpr float kLeastFeedback = 0.7f;
    static constexpr float kFeedbackRange = 0.28f;
    static constexpr float kMostDamping = 0.4f;

    struct Room {
        std::vector<Reverb1Comb> combs;
        std::vector<Reverb1Allpass> allpasses;
    };
    std::vector<Room> rooms_;
    LinearRamp mix_{GetParam(kMix)};
};

// The offset shifts the odd channels' waves against the even ones.
class TremoloEffect final : public AudioEffect {
public:
    TremoloEffect(const AudioEffectParams& params, const SoundFormat& output)
        : AudioEffect(params), rate_(static_cast<float>(output.rate)) {}

    void Process(float* samples, int channels, int frames) override {
        const int shape = to_int(GetParam(kShape));
        const float cycles_per_frame = GetParam(kRate) / rate_;
        for (int channel = 1; channel < channels; channel += 2)
            waves_[channel].SetPhaseOffset(GetParam(kOffset));
        for (int frame = 0; frame < frames; ++frame, samples += channels) {
            const float intensity = intensity_.next(GetParam(kIntensity));
            for (int channel = 0; channel < channels; ++channel) {
                const float level = waves_[channel].Next(shape, cycles_per_frame);
                if (!IsBypassed())
                    samples[channel] = crossfade(samples[channel], samples[channel] * level, intensity);
            }
        }
    }

private:
    enum { kRate = 1, kIntensity, kOffset, kShape };
    float rate_;
    OnePole intensity_{GetParam(kIntensity)};
    PerChannel<WavetableLFO> waves_;
};

}  // namespace

std::unique_ptr<AudioEffect> AudioEffect_Create(AudioEffectType type, const AudioEffectParams& params,
                                                const SoundFormat& output) {
    switch (type) {
        case AudioEffectType::Bitcrusher: return std::make_unique<BitcrusherEffect>(params);
        case AudioEffectType::Delay: return std::make_unique<DelayEffect>(params, output);
        case AudioEffectType::Gain: return std::make_unique<GainEffect>(params);
        case AudioEffectType::HPF2: return std::make_unique<HPF2Effect>(params, output);
        case AudioEffectType::LPF2: return std::make_unique<LPF2Effect>(params, output);
        case AudioEffectType::Reverb1: return std::make_unique<Reverb1Effect>(params, output);
        case AudioEffectType::Tremolo: return std::make_unique<TremoloEffect>(params, output);
    }
    return nullptr;
}

}  // namespace skl
