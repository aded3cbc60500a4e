// The effects as signal processors, and the description of their parameters.
#pragma once

#include <array>
#include <memory>
#include <span>

#include "runtime/platform/sound_device.h"

namespace skl {

inline constexpr int kMostOutputChannels = 8;

// Scripts may pass any number.
enum class AudioEffectType : uint32_t { Bitcrusher, Delay, Gain, HPF2, LPF2, Reverb1, Tremolo };
inline constexpr size_t kAudioEffectTypeCount = 7;

struct AudioEffectParamDesc {
    const char* name;
    float minimum;
    float maximum;
    float initial;
    bool integer = false;
};

// Parameter 0 of every type is the bypass.
inline constexpr size_t kMostEffectParams = 5;
using AudioEffectParams = std::array<float, kMostEffectParams>;

// Empty for an unknown type.
std::span<const AudioEffectParamDesc> AudioEffect_Params(AudioEffectType type);
float AudioEffect_ClampParam(AudioEffectType type, size_t index, float value, int rate);

// Whoever calls an effect that is on a bus holds the bus lock.
class AudioEffect {
public:
    explicit AudioEffect(const AudioEffectParams& params) : params_(params) {}
    virtual ~AudioEffect() = default;

    // Interleaved frames of the channel count it was made for, in place. Allocates nothing.
    virtual void Process(float* samples, int channels, int frames) = 0;

    // The value must be clamped already. It takes effect with the next block.
    void SetParam(size_t index, float value) { params_[index] = value; }

protected:
    bool IsBypassed() const { return params_[0] != 0; }
    float GetParam(size_t index) const { return params_[index]; }

private:
    AudioEffectParams params_;
};

// Null for an unknown type.
std::unique_ptr<AudioEffect> AudioEffect_Create(AudioEffectType type, const AudioEffectParams& params,
                                                const SoundFormat& output);

}  // namespace skl
