// The properties of bus and effect structs, and how they reach the mixer.
#include "runtime/audio/effects/bus.h"

#include <algorithm>
#include <limits>

#include "runtime/audio/al/al.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"

namespace skl {
namespace {

std::unique_lock<std::recursive_mutex> lock_buses() {
    return std::unique_lock<std::recursive_mutex>(AudioBusManager::Get().lock);
}

float to_float(const RValue& value) { return static_cast<float>(RValue_ToReal(value)); }

AudioEffectStruct& effect_of(ZVObjectBase& self) { return static_cast<AudioEffectStruct&>(self); }
AudioBus& bus_of(ZVObjectBase& self) { return static_cast<AudioBus&>(self); }

template <size_t Index>
constexpr PropertyRow kParamRow{
    nullptr, [](ZVObjectBase& self, int) { return RValue(effect_of(self).GetParam(Index)); },
    [](ZVObjectBase& self, const RValue& value, int) { effect_of(self).ClampParam(Index, to_float(value)); }};

constexpr PropertyRow kBypassRow{
    nullptr, [](ZVObjectBase& self, int) { return RValue::boolean(effect_of(self).GetParam(0) != 0); },
    [](ZVObjectBase& self, const RValue& value, int) {
        effect_of(self).ClampParam(0, RValue_ToBool(value));
    }};

constexpr PropertyRow kTypeRow{
    "type", [](ZVObjectBase& self, int) { return RValue::int32(static_cast<int>(effect_of(self).type)); }};

// The class of one type of effect, with a property for each of its parameters.
struct EffectClass {
    EffectClass(AudioEffectType type, const char* name, const char* prototype_name) {
        constexpr PropertyRow kRows[kMostEffectParams] = {kBypassRow, kParamRow<1>, kParamRow<2>,
                                                          kParamRow<3>, kParamRow<4>};
        const PropertyRow* row = kRows;
        for (const AudioEffectParamDesc& param : AudioEffect_Params(type))
            rows.emplace_back(*row++).name = param.name;
        native = {name, prototype_name, rows};
    }

    std::vector<PropertyRow> rows{kTypeRow};
    NativeClass native;
};

const NativeClass& class_of(AudioEffectType type) {
    static const EffectClass classes[kAudioEffectTypeCount] = {
        {AudioEffectType::Bitcrusher, "BitcrusherEffect", "BitcrusherEffectPrototype"},
        {AudioEffectType::Delay, "DelayEffect", "DelayEffectPrototype"},
        {AudioEffectType::Gain, "GainEffect", "GainEffectPrototype"},
        {AudioEffectType::HPF2, "HPF2Effect", "HPF2EffectPrototype"},
        {AudioEffectType::LPF2, "LPF2Effect", "LPF2EffectPrototype"},
        {AudioEffectType::Reverb1, "Reverb1Effect", "Reverb1EffectPrototype"},
        {AudioEffectType::Tremolo, "TremoloEffect", "TremoloEffectPrototype"},
    };
    return classes[static_cast<size_t>(type)].native;
}

bool check_slot(int index) {
    if (index >= 0 && index < kBusEffectSlots) return true;
    Error_Raise("Invalid index %d for array of size %d.", index, kBusEffectSlots);
    return false;
}

RValue get_effects(ZVObjectBase& self, int index) {
    if (index != kNoIndex) return check_slot(index) ? bus_of(self).GetEffect(index) : RValue::undefined();
    std::vector<RValue> effects;
    for (int slot = 0; slot < kBusEffectSlots; ++slot) effects.emplace_back(bus_of(self).GetEffect(slot));
    return RValue_MakeArray(std::move(effects));
}

void set_effects(ZVObjectBase& self, const RValue& value, int index) {
    if (index == kNoIndex)
        return Error_Raise("Cannot overwrite AudioBus.effects - access elements by index.");
    if (!check_slot(index)) return;
    auto* effect = value.as<AudioEffectStruct>();
    if (!effect && !value.is_undefined())
        return Error_Raise("Elements in AudioBus.effects must be either an AudioEffect struct or undefined.");
    bus_of(self).SetEffect(index, effect);
}

constexpr PropertyRow kBusRows[] = {
    {"bypass", [](ZVObjectBase& self, int) { return RValue::boolean(bus_of(self).mix().bypass); },
     [](ZVObjectBase& self, const RValue& value, int) { bus_of(self).SetBypass(RValue_ToBool(value)); }},
    {"gain", [](ZVObjectBase& self, int) { return RValue(bus_of(self).mix().gain); },
     [](ZVObjectBase& self, const RValue& value, int) { bus_of(self).SetGain(to_float(value)); }},
    {"effects", get_effects, set_effects},
};

constexpr NativeClass kBusClass{"AudioBus", "AudioBusPrototype", kBusRows};

}  // namespace

AudioEffectStruct::AudioEffectStruct(AudioEffectType effect_type, ZVObjectBase* initial)
    : ZVObjectBase(kKind), type(effect_type) {
    SetupPrototype(class_of(type));
    size_t index = 0;
    for (const AudioEffectParamDesc& param : AudioEffect_Params(type)) {
        const RValue given = initial ? initial->GetMember(param.name) : RValue::unset();
        ClampParam(index++, given.is_unset() ? param.initial : to_float(given));
    }
}

void AudioEffectStruct::ClampParam(size_t index, float value) {
    params_[index] = AudioEffect_ClampParam(type, index, value, al::ZVOpenAL_GetOutputFormat().rate);
    const auto lock = lock_buses();
    for (const auto& instance : instances_)
        if (const auto effect = instance.lock()) effect->SetParam(index, params_[index]);
}

std::shared_ptr<AudioEffect> AudioEffectStruct::CreateInstance() {
    std::erase_if(instances_, [](const auto& instance) { return instance.expired(); });
    const std::shared_ptr<AudioEffect> effect =
        AudioEffect_Create(type, params_, al::ZVOpenAL_GetOutputFormat());
    instances_.push_back(effect);
    return effect;
}

AudioEffectStruct* AudioEffect_CreateStruct(AudioEffectType type, ZVObjectBase* initial) {
    return AudioEffect_Params(type).empty() ? nullptr : GC_New<AudioEffectStruct>(type, initial);
}

AudioBus::AudioBus(std::shared_ptr<MixBus> mix) : ZVObjectBase(kKind), mix_(std::move(mix)) {
    SetupPrototype(kBusClass);
    GC_NoteAllocation(sizeof(float) * kMostBlockFrames * kMostOutputChannels);
}

void AudioBus::SetBypass(bool bypass) {
    const auto lock = lock_buses();
    mix_->bypass = bypass;
}

void AudioBus::SetGain(float gain) {
    const auto lock = lock_buses();
    mix_->gain = gain > 0 ? std::min(gain, std::numeric_limits<float>::max()) : 0;
}

void AudioBus::CountEmitters(int change) {
    const auto lock = lock_buses();
    mix_->emitters += change;
}

void AudioBus::SetEffect(int slot, AudioEffectStruct* effect) {
    effects_[slot] = effect;
    // The mixer waits neither for the new processor's memory nor for the old one's release.
    std::shared_ptr<AudioEffect> processor = effect ? effect->CreateInstance() : nullptr;
    const auto lock = lock_buses();
    mix_->effects[slot].swap(processor);
}

void AudioBus::PreRelease() { AudioBusManager::Get().RemoveBus(*mix_); }

AudioBus* Audio_CreateBus() { return GC_New<AudioBus>(AudioBusManager::Get().CreateBus()); }

}  // namespace skl
