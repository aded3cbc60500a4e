#include "runtime/audio/effects/mix_bus.h"

#include <algorithm>

#include "runtime/audio/al/al.h"

namespace skl {
namespace {

// Never destroyed, because the device's thread may outlive main.
AudioBusManager& g_buses = *new AudioBusManager;

}  // namespace

void MixBus::Process(int channels, int frames) {
    if (bypass) return;
    for (const auto& effect : effects)
        if (effect) effect->Process(samples(), channels, frames);
    if (gain == 1) return;
    for (float& sample : std::span(samples(), channels * frames)) sample *= gain;
}

AudioBusManager& AudioBusManager::Get() { return g_buses; }

std::shared_ptr<MixBus> AudioBusManager::CreateBus() {
    auto bus = std::make_shared<MixBus>();
    const std::lock_guard guard(lock);
    return others_.emplace_back(std::move(bus));
}

void AudioBusManager::RemoveBus(const MixBus& bus) {
    const std::lock_guard guard(lock);
    al::ZVOpenAL_ForgetBus(&bus);
    std::erase_if(others_, [&](const auto& other) { return other.get() == &bus; });
}

void AudioBusManager::Reset() {
    const std::lock_guard guard(lock);
    main_ = std::make_shared<MixBus>();
    others_.clear();
}

void AudioBusManager::PrepareBuffers(int channels, int frames) {
    std::fill_n(main_->samples(), channels * frames, 0.0f);
    for (const auto& bus : others_) std::fill_n(bus->samples(), channels * frames, 0.0f);
}

std::span<float> AudioBusManager::MixBuses(int channels, int frames) {
    const std::span mix(main_->samples(), channels * frames);
    for (const auto& bus : others_) {
        if (bus->emitters > 0) bus->Process(channels, frames);
        std::transform(mix.begin(), mix.end(), bus->samples(), mix.begin(), std::plus());
    }
    main_->Process(channels, frames);
    return mix;
}

}  // namespace skl
