// Buses and effects as the structs that scripts hold.
#pragma once

#include "runtime/audio/effects/mix_bus.h"
#include "runtime/core/collector/gc.h"

namespace skl {

// A set of parameters. Every slot that holds it runs a processor of its own, and all of them follow it.
class AudioEffectStruct final : public ZVObjectBase {
public:
    static constexpr ObjectKind kKind{25};

    // The type must be a known one. Parameters that `initial` does not name get their defaults.
    AudioEffectStruct(AudioEffectType effect_type, ZVObjectBase* initial);

    float GetParam(size_t index) const { return params_[index]; }
    void ClampParam(size_t index, float value);
    std::shared_ptr<AudioEffect> CreateInstance();

    const AudioEffectType type;

private:
    AudioEffectParams params_{};
    std::vector<std::weak_ptr<AudioEffect>> instances_;
};

// Null for an unknown type.
AudioEffectStruct* AudioEffect_CreateStruct(AudioEffectType type, ZVObjectBase* initial = nullptr);

class AudioBus final : public ZVObjectBase {
public:
    static constexpr ObjectKind kKind{24};

    explicit AudioBus(std::shared_ptr<MixBus> mix);

    void SetBypass(bool bypass);
    void SetGain(float gain);
    void CountEmitters(int change);
    // The slot must be one of the kBusEffectSlots. Null empties it.
    void SetEffect(int slot, AudioEffectStruct* effect);
    AudioEffectStruct* GetEffect(int slot) const { return effects_[slot]; }
    MixBus& mix() const { return *mix_; }

    void Trace(Tracer& tracer) const override { tracer.mark_all(effects_); }
    void PreRelease() override;

private:
    const std::shared_ptr<MixBus> mix_;
    std::array<AudioEffectStruct*, kBusEffectSlots> effects_{};
};

AudioBus* Audio_CreateBus();

}  // namespace skl
