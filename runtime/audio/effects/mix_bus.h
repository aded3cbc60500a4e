// Buses as the mixer sees them: a block of samples, a chain of effects and a gain. bus.h has their script
// side.
#pragma once

#include <vector>

#include "runtime/audio/effects/effect.h"
#include "runtime/core/threads/thread.h"

namespace skl {

// The mixer cuts longer requests into blocks of this size, so that no bus ever has to grow.
inline constexpr int kMostBlockFrames = 2048;
inline constexpr int kBusEffectSlots = 8;

// Changed only under the manager's lock.
class MixBus {
public:
    float* samples() { return samples_.data(); }
    void Process(int channels, int frames);

    bool bypass = false;
    float gain = 1;
    int emitters = 0;
    std::array<std::shared_ptr<AudioEffect>, kBusEffectSlots> effects;

private:
    std::vector<float> samples_ = std::vector<float>(kMostBlockFrames * kMostOutputChannels);
};

class AudioBusManager {
public:
    static AudioBusManager& Get();

    MixBus& main() { return *main_; }
    std::shared_ptr<MixBus> ShareMain() { return main_; }

    // Further buses, which feed the main one.
    std::shared_ptr<MixBus> CreateBus();
    void RemoveBus(const MixBus& bus);
    // Back to a plain main bus alone.
    void Reset();

    // For the mixer, which holds the lock. MixBuses gives the finished block.
    void PrepareBuffers(int channels, int frames);
    std::span<float> MixBuses(int channels, int frames);

    // Taken before the audio layer's own lock.
    Mutex lock{"Audio Mixer Mutex"};

private:
    std::shared_ptr<MixBus> main_ = std::make_shared<MixBus>();
    std::vector<std::shared_ptr<MixBus>> others_;
};

}  // namespace skl
