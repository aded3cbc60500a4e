#include "tools/pack/sound/synth.h"

#include <algorithm>
#include <numbers>

#include "runtime/base/numeric.h"
#include "tools/pack/source/expression.h"

namespace pack {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;

// Rounds off the jump of a saw or square wave, which would alias.
double smoothed_step(double phase, double phase_step) {
    const double before = (1 - phase) / phase_step;
    const double after = phase / phase_step;
    if (after < 1) return -(1 - after) * (1 - after);
    return before < 1 ? (1 - before) * (1 - before) : 0;
}

double saw(double phase, double phase_step) {
    phase -= std::floor(phase);
    return 2 * phase - 1 - smoothed_step(phase, phase_step);
}

// A state-variable filter that stays stable while its cut-off moves.
class Filter {
public:
    void feed(double input, double cutoff, double resonance) {
        const double g = std::tan(std::numbers::pi * std::min(cutoff / kSampleRate, 0.45));
        const double damping = 1.4 * (1 - resonance);
        high = (input - (damping + g) * band_state_ - low_state_) / (1 + g * (damping + g));
        const double band = g * high + band_state_;
        low = g * band + low_state_;
        band_state_ = g * high + band;
        low_state_ = g * band + low;
    }

    double low = 0, high = 0;

private:
    double band_state_ = 0, low_state_ = 0;
};

}  // namespace

double Tone::Sweep::at(double progress) const {
    return from == to ? from : from * std::pow(to / from, progress);
}

Tone::Sweep Tone::sweep(const Statement& statement, const std::string& key, double fallback) {
    if (!statement.has(key)) return {fallback, fallback};
    const std::string text = statement.option(key);
    const size_t arrow = text.find('>');
    const Sweep values{statement.numbers(text.substr(0, arrow), 1)[0],
                       statement.numbers(arrow == std::string::npos ? text : text.substr(arrow + 1), 1)[0]};
    if (values.from <= 0 || values.to <= 0) statement.fail("'" + key + "' must be positive");
    return values;
}

Tone::Tone(const Statement& s)
    : hz_(sweep(s, "hz", 0)),
      pitch_(sweep(s, "pitch", 1)),
      lowpass_(sweep(s, "lowpass", 0)),
      highpass_(sweep(s, "highpass", 0)),
      start_(std::max(s.number("at", 0), 0.0)),
      length_(s.number("length", 0)),
      slide_(s.number("slide", 0)),
      volume_(s.number("volume", 0.5)),
      duty_(s.number("duty", 0.5)),
      resonance_(std::clamp(s.number("resonance", 0), 0.0, 0.95)),
      drive_(s.number("drive", 0)),
      adsr_(s.numbers_of("adsr", {0.002, length_, length_ > 0 ? 0.0 : 1.0, 0.01})),
      vibrato_(s.numbers_of("vibrato", {0, 0, 0})),
      fm_(s.numbers_of("fm", {1, 0, 0})) {
    const std::map<std::string, Wave> waves = {{"sine", Wave::Sine},
                                               {"triangle", Wave::Triangle},
                                               {"saw", Wave::Saw},
                                               {"square", Wave::Square},
                                               {"noise", Wave::Noise}};
    if (!waves.contains(s.word(1))) s.fail("unknown wave '" + s.word(1) + "'");
    wave_ = waves.at(s.word(1));
}

double Tone::envelope(double time, double held) const {
    const double attack = adsr_[0], decay = adsr_[1], sustain = adsr_[2], release = adsr_[3];
    if (time > held) return envelope(held, held) * std::max(1 - (time - held) / release, 0.0);
    if (time < attack) return time / attack;
    const double left = time - attack < decay ? 1 - (time - attack) / decay : 0;
    return sustain + (1 - sustain) * left * left;
}

double Tone::frequency(double time, double progress, double note_hz) const {
    const double hz = (hz_.from > 0 ? hz_.at(progress) : note_hz) * pitch_.at(progress);
    const double rate = vibrato_[0], semitones = vibrato_[1], delay = vibrato_[2];
    return time > delay && semitones != 0
               ? hz * std::exp2(std::sin((time - delay) * rate * kTurn) * semitones / 12)
               : hz;
}

double Tone::oscillator(double phase, double phase_step, double time) const {
    const double ratio = fm_[0], depth = fm_[1], fade = fm_[2];
    if (depth != 0) phase += std::sin(phase * ratio * kTurn) * depth * std::exp(-time * fade) / kTurn;
    switch (wave_) {
        case Wave::Sine: return std::sin(phase * kTurn);
        case Wave::Triangle: return 4 * std::abs(phase - std::floor(phase + 0.5)) - 1;
        case Wave::Saw: return saw(phase, phase_step);
        case Wave::Square: return saw(phase, phase_step) - saw(phase + duty_, phase_step);
        case Wave::Noise: return 2 * noise(skl::floor_to_int(phase), 0, 1) - 1;
    }
    return 0;
}

void Tone::play(Samples& out, double note_hz, double note_seconds) const {
    const double held = length_ > 0 ? length_ : note_seconds;
    const size_t first = skl::to_int<size_t>(start_ * kSampleRate);
    const size_t count = skl::to_int<size_t>((held + adsr_[3]) * kSampleRate);
    out.resize(std::max(out.size(), first + count));

    Filter lowpass, highpass;
    double phase = 0;
    for (size_t i = 0; i < count; ++i) {
        const double time = static_cast<double>(i) / kSampleRate;
        const double progress = std::min(time / (slide_ > 0 ? slide_ : held), 1.0);
        const double phase_step = frequency(time, progress, note_hz) / kSampleRate;
        double sample = oscillator(phase, phase_step, time);
        phase += phase_step;
        if (drive_ > 0) sample = std::tanh(sample * (1 + drive_));
        if (lowpass_.from > 0) {
            lowpass.feed(sample, lowpass_.at(progress), resonance_);
            sample = lowpass.low;
        }
        if (highpass_.from > 0) {
            highpass.feed(sample, highpass_.at(progress), 0);
            sample = highpass.high;
        }
        out[first + i] += static_cast<float>(sample * envelope(time, held) * volume_);
    }
}

}  // namespace pack
