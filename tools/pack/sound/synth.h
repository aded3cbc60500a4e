// The synthesiser. Sound effects and instruments are both made of tones.
#pragma once

#include <vector>

#include "tools/pack/source/node.h"

namespace pack {

inline constexpr int kSampleRate = 44100;

using Samples = std::vector<float>;

// One oscillator with its envelope and filters.
class Tone {
public:
    explicit Tone(const Statement& statement);

    // Mixes the tone into `out`. The note's pitch and length count unless the tone has its own.
    void play(Samples& out, double note_hz, double note_seconds) const;

private:
    double envelope(double time, double held) const;
    double frequency(double time, double held, double note_hz) const;
    double oscillator(double phase, double phase_step, double time) const;

    enum class Wave { Sine, Triangle, Saw, Square, Noise };
    struct Sweep {
        double from, to;
        double at(double progress) const;
    };
    static Sweep sweep(const Statement& statement, const std::string& key, double fallback);

    Wave wave_;
    Sweep hz_, pitch_, lowpass_, highpass_;
    double start_, length_, slide_, volume_, duty_, resonance_, drive_;
    std::vector<double> adsr_, vibrato_, fm_;
};

}  // namespace pack
