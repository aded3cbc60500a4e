// The emitter table, the listener and the falloff model.
#include "runtime/audio/effects/bus.h"
#include "runtime/audio/state.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/storage/ds/map.h"

namespace skl {
namespace {

constexpr size_t kEmitterTableGrowth = 8;
constexpr int kLastFalloffModel = 8;

CEmitter* Audio_GetEmitter(int id) {
    if (Audio_EmitterExists(id)) return g_Audio.emitters[id].get();
    if (g_Audio.running) Error_Raise("Audio emitter with index %d does not exist!\n", id);
    return nullptr;
}

template <typename Value>
Value read(int id, Value CEmitter::*field, Value missing) {
    const CEmitter* emitter = Audio_GetEmitter(id);
    return emitter ? emitter->*field : missing;
}

template <typename Visit>
void for_each_voice(const CEmitter& emitter, Visit visit) {
    for (CNoise& voice : g_Audio.voices)
        if (voice.emitter == &emitter) visit(voice);
}

// Stores the value, and then brings the emitter's voices up to date.
template <typename Value, typename Apply>
void write(int id, Value CEmitter::*field, const Value& value, Apply apply) {
    CEmitter* emitter = Audio_GetEmitter(id);
    if (!emitter) return;
    emitter->*field = value;
    for_each_voice(*emitter, apply);
}

AudioBus* main_bus() { return g_Audio.main_bus->as<AudioBus>(); }
AudioBus* bus_of(const CEmitter& emitter) { return emitter.own_bus() ? emitter.own_bus() : main_bus(); }

void set_bus(CEmitter& emitter, AudioBus* bus) {
    if (emitter.own_bus()) emitter.own_bus()->CountEmitters(-1);
    emitter.bus = bus == main_bus() ? nullptr : bus;
    if (emitter.own_bus()) emitter.own_bus()->CountEmitters(1);
    for_each_voice(emitter, [](const CNoise& voice) { voice.ApplyBus(); });
}

std::optional<int> distance_model_of(int model) {
    if (model < 0 || model > kLastFalloffModel) return std::nullopt;
    return model == 0 ? al::AL_NONE : al::AL_INVERSE_DISTANCE + model - 1;
}

}  // namespace

int Audio_CreateEmitter() {
    if (!g_Audio.running) return -1;
    Slots<CEmitter>& emitters = g_Audio.emitters;
    const auto freed = std::find_if(emitters.begin(), emitters.end(),
                                    [](const auto& emitter) { return emitter && !emitter->active; });
    if (freed != emitters.end()) freed->reset();
    auto emitter = std::make_unique<CEmitter>();
    emitter->listener_mask = g_Audio.default_listener_mask;
    return put_in_free_slot(emitters, std::move(emitter), kEmitterTableGrowth);
}

bool Audio_EmitterExists(int id) {
    const CEmitter* emitter = slot_at(g_Audio.emitters, id);
    return emitter && emitter->active;
}

void Audio_EmitterFree(int id) {
    CEmitter* emitter = Audio_GetEmitter(id);
    if (!emitter) return;
    set_bus(*emitter, nullptr);
    for_each_voice(*emitter, [](CNoise& voice) {
        Audio_StopVoice(voice, false);
        voice.emitter = nullptr;
    });
    emitter->active = false;
}

void Audio_SetEmitterPosition(int id, Vector3 position) {
    if (CEmitter* emitter = Audio_GetEmitter(id)) emitter->position = position;
}

void Audio_SetEmitterVelocity(int id, Vector3 velocity) {
    if (CEmitter* emitter = Audio_GetEmitter(id)) emitter->velocity = velocity;
}

void Audio_SetEmitterFalloff(int id, const AudioFalloff& falloff) {
    write(id, &CEmitter::falloff, falloff, [&](const CNoise& voice) { voice.ApplyFalloff(falloff); });
}

void Audio_SetEmitterGain(int id, float gain) {
    write(id, &CEmitter::gain, at_least_zero(gain), [](const CNoise& voice) { voice.ApplyGain(); });
}

void Audio_SetEmitterPitch(int id, float pitch) {
    if (pitch >= 0) write(id, &CEmitter::pitch, pitch, [](const CNoise& voice) { voice.ApplyPitch(); });
}

void Audio_SetEmitterListenerMask(int id, int mask) {
    write(id, &CEmitter::listener_mask, mask, [=](CNoise& voice) { voice.SetListenerMask(mask); });
}

Vector3 Audio_GetEmitterPosition(int id) { return read(id, &CEmitter::position, {}); }
Vector3 Audio_GetEmitterVelocity(int id) { return read(id, &CEmitter::velocity, {}); }
float Audio_GetEmitterGain(int id) { return read(id, &CEmitter::gain, 0.0f); }
float Audio_GetEmitterPitch(int id) { return read(id, &CEmitter::pitch, 1.0f); }
int Audio_GetEmitterListenerMask(int id) { return read(id, &CEmitter::listener_mask, 1); }

void Audio_SetEmitterBus(int id, AudioBus* bus) {
    CEmitter* emitter = Audio_GetEmitter(id);
    if (emitter && bus) set_bus(*emitter, bus);
}

AudioBus* Audio_GetEmitterBus(int id) {
    const CEmitter* emitter = Audio_GetEmitter(id);
    return emitter ? bus_of(*emitter) : nullptr;
}

std::vector<int> Audio_GetBusEmitters(const AudioBus* bus) {
    std::vector<int> ids;
    for (int id = 0; id < std::ssize(g_Audio.emitters); ++id)
        if (Audio_EmitterExists(id) && bus_of(*g_Audio.emitters[id]) == bus) ids.push_back(id);
    return ids;
}

void Audio_ClearBusEmitters(const AudioBus* bus) {
    for (const int id : Audio_GetBusEmitters(bus)) set_bus(*g_Audio.emitters[id], nullptr);
}

SlotUsage Audio_CountEmitters() { return usage_of(g_Audio.emitters); }

void Audio_SetListenerPosition(int listener, Vector3 position) {
    if (listener == 0) g_Audio.listener.position = position;
}

void Audio_SetListenerVelocity(int listener, Vector3 velocity) {
    if (listener == 0) g_Audio.listener.velocity = velocity;
}

void Audio_SetListenerOrientation(int listener, Vector3 look_at, Vector3 up) {
    if (listener != 0) return;
    g_Audio.listener.look_at = look_at;
    g_Audio.listener.up = up;
}

void Audio_SetMasterGain(int listener, float gain) {
    if (listener != 0 || !g_Audio.running) return;
    g_Audio.listener.gain = at_least_zero(gain);
    al::alListenerf(al::AL_GAIN, g_Audio.listener.gain);
}

float Audio_GetMasterGain(int listener) { return listener == 0 ? g_Audio.listener.gain : 0; }

int Audio_GetListenerData(int listener) {
    if (listener != 0) return -1;
    const auto& [position, velocity, look_at, up, gain] = g_Audio.listener;
    return DS_Map_CreateWithPairs({{"x", position.x},
                                   {"y", position.y},
                                   {"z", position.z},
                                   {"vx", velocity.x},
                                   {"vy", velocity.y},
                                   {"vz", velocity.z},
                                   {"lookat_x", look_at.x},
                                   {"lookat_y", look_at.y},
                                   {"lookat_z", look_at.z},
                                   {"up_x", up.x},
                                   {"up_y", up.y},
                                   {"up_z", up.z}});
}

int Audio_GetListenerInfo(int listener) {
    return listener == 0 ? DS_Map_CreateWithPairs({{"name", "default"}, {"mask", 1}, {"index", 0}}) : -1;
}

void Audio_ApplyListener() {
    const auto& [position, velocity, look_at, up, gain] = g_Audio.listener;
    const float orientation[] = {look_at.x, look_at.y, look_at.z, up.x, up.y, up.z};
    const auto lock = al::ZVOpenAL_Lock();
    al::alListener3f(al::AL_POSITION, position.x, position.y, position.z);
    al::alListener3f(al::AL_VELOCITY, velocity.x, velocity.y, velocity.z);
    al::alListenerfv(al::AL_ORIENTATION, orientation);
}

void Audio_SetDefaultListenerMask(int mask) { g_Audio.default_listener_mask = mask; }
int Audio_GetDefaultListenerMask() { return g_Audio.default_listener_mask; }

void Audio_SetFalloffModel(int model) {
    g_Audio.falloff_model = model;
    if (const std::optional<int> known = distance_model_of(model)) return al::alDistanceModel(*known);
    g_ReleaseConsole.Output("Attempting to set audio falloff to unknown model\n");
}

int Audio_GetDistanceModel() {
    const std::optional<int> known = distance_model_of(g_Audio.falloff_model);
    if (!known) g_ReleaseConsole.Output("Audio falloff is an unknown model\n");
    return known.value_or(-1);
}

}  // namespace skl
