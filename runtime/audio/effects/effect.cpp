// The parameters of each type of effect.
#include "runtime/audio/effects/effect.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace skl {
namespace {

using Desc = AudioEffectParamDesc;

constexpr float kLargest = std::numeric_limits<float>::max();
constexpr Desc kBypass{"bypass", 0, 1, 0, true};
constexpr size_t kCutoff = 1;

constexpr Desc kBitcrusher[] = {kBypass,
                                {"gain", 0, kLargest, 1},
                                {"factor", 1, 100, 20, true},
                                {"resolution", 2, 16, 8, true},
                                {"mix", 0, 1, 0.8f}};
constexpr Desc kDelay[] = {kBypass, {"time", 0, 5, 0.2f}, {"feedback", 0, 1, 0.5f}, {"mix", 0, 1, 0.35f}};
constexpr Desc kGain[] = {kBypass, {"gain", 0, kLargest, 0.5f}};
constexpr Desc kHighPass[] = {kBypass, {"cutoff", 10, 20000, 1500}, {"q", 1, 100, 1.5f}};
constexpr Desc kLowPass[] = {kBypass, {"cutoff", 10, 20000, 500}, {"q", 1, 100, 1.5f}};
constexpr Desc kReverb[] = {kBypass, {"size", 0, 1, 0.7f}, {"damp", 0, 1, 0.1f}, {"mix", 0, 1, 0.35f}};
constexpr Desc kTremolo[] = {
    kBypass, {"rate", 0, 20, 5}, {"intensity", 0, 1, 1}, {"offset", 0, 1, 0}, {"shape", 0, 4, 0, true}};

constexpr std::span<const Desc> kParamsByType[kAudioEffectTypeCount] = {
    kBitcrusher, kDelay, kGain, kHighPass, kLowPass, kReverb, kTremolo};

}  // namespace

std::span<const Desc> AudioEffect_Params(AudioEffectType type) {
    const auto index = static_cast<size_t>(type);
    return index < kAudioEffectTypeCount ? kParamsByType[index] : std::span<const Desc>();
}

float AudioEffect_ClampParam(AudioEffectType type, size_t index, float value, int rate) {
    const Desc& desc = AudioEffect_Params(type)[index];
    const bool is_cutoff =
        index == kCutoff && (type == AudioEffectType::HPF2 || type == AudioEffectType::LPF2);
    const float maximum = is_cutoff ? std::min(desc.maximum, static_cast<float>(rate) / 2) : desc.maximum;
    const float clamped = value >= desc.minimum ? std::min(value, maximum) : desc.minimum;
    return desc.integer ? std::floor(clamped) : clamped;
}

}  // namespace skl
