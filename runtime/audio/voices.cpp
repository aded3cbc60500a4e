// The life of a voice: finding one, setting its source up, starting, stopping and releasing it.
#include "runtime/audio/effects/bus.h"
#include "runtime/audio/end_of_playback.h"
#include "runtime/audio/groups.h"
#include "runtime/audio/state.h"

namespace skl {
namespace {

using namespace al;

constexpr float kFadingPriority = -1e9f;  // the first to be stolen
constexpr int kStopTick = 3;              // of the countdown, which a faded stop starts at 1
constexpr AudioFalloff kPlainFalloff{1, 100000, 1};

bool holds_queued_buffers(const CNoise& voice) {
    return Audio_IsPlayQueueId(voice.sound_id) && alGetSourcei(voice.source, AL_BUFFERS_QUEUED) > 0;
}

CNoise* find_idle_voice() {
    for (CNoise& voice : g_Audio.voices) {
        if (holds_queued_buffers(voice)) continue;
        if (voice.active && !voice.plays_compressed && !IsPlayingOrPaused(voice.source))
            Audio_ReleaseVoice(voice);
        if (!voice.active) return &voice;
    }
    const size_t index = g_Audio.voices.size();
    if (index == g_Audio.sources.size()) return nullptr;
    g_Audio.voices.push_back({.source_index = static_cast<int>(index), .source = g_Audio.sources[index]});
    return &g_Audio.voices.back();
}

// A stream lets go of its source only at its thread's next tick, so only another stream can take its voice.
CNoise* steal_voice(float priority, bool for_stream) {
    CNoise* lowest = nullptr;
    for (CNoise& voice : g_Audio.voices) {
        if ((voice.plays_compressed && !for_stream) || holds_queued_buffers(voice)) continue;
        if (voice.priority < (lowest ? lowest->priority : priority)) lowest = &voice;
    }
    if (lowest) Audio_StopVoice(*lowest, true);
    return lowest;
}

float start_offset(const cAudio_Sound& sound, const SoundPlayParams& params) {
    return params.offset == SoundPlayParams::kNoOffset ? sound.start_position : at_least_zero(params.offset);
}

void place_source(const CNoise& voice, const SoundPlayParams& params) {
    const auto* at = std::get_if<SoundPlayParams::At>(&params.place);
    const bool positional = at || voice.emitter;
    alSourcei(voice.source, AL_SOURCE_RELATIVE, !positional);
    alSourcei(voice.source, AL_DISTANCE_MODEL,
              positional ? Audio_GetDistanceModel() : AL_INVERSE_DISTANCE_CLAMPED);
    if (voice.emitter) {
        voice.ApplyMotion(voice.emitter->position, voice.emitter->velocity);
        voice.ApplyFalloff(voice.emitter->falloff);
    } else {
        voice.ApplyMotion(at ? at->position : Vector3(), {});
        voice.ApplyFalloff(at ? at->falloff : kPlainFalloff);
    }
}

bool start_stream(CNoise& voice, cAudio_Sound& sound, const SoundPlayParams& params) {
    std::optional<OggSource> source = Audio_RequireOggSource(sound);
    if (!source) return false;
    voice.GetChannel().Play(std::move(*source), start_offset(sound, params), voice.loop, voice.listener_mask);
    return true;
}

bool start_source(const CNoise& voice, const cAudio_Sound& sound) {
    if (sound.kind != SoundKind::PlayQueue && sound.al_buffer == 0) return false;
    ZVOpenAL_SetBufferName(sound.al_buffer, sound.file_name);
    ZVOpenAL_PlayWithListenerMask(voice.source, voice.listener_mask);
    return true;
}

}  // namespace

AudioBus* CEmitter::own_bus() const { return bus->as<AudioBus>(); }

float CNoise::ComputeGain() const {
    const cAudio_Sound* sound = Audio_GetSound(sound_id);
    return gain.current() * (sound ? sound->gain.current() : 1) * (emitter ? emitter->gain : 1) *
           (sound ? AudioGroup_GetGain(sound->group) : 1);
}

float CNoise::ComputePitch() const {
    const cAudio_Sound* sound = Audio_GetSound(sound_id);
    return (sound ? sound->pitch : 1) * pitch * (emitter ? emitter->pitch : 1);
}

void CNoise::ApplyFalloff(const AudioFalloff& falloff) const {
    alSourcef(source, AL_REFERENCE_DISTANCE, falloff.reference);
    alSourcef(source, AL_MAX_DISTANCE, falloff.maximum);
    alSourcef(source, AL_ROLLOFF_FACTOR, falloff.factor);
}

void CNoise::ApplyMotion(Vector3 position, Vector3 velocity) const {
    alSource3f(source, AL_POSITION, position.x, position.y, position.z);
    alSource3f(source, AL_VELOCITY, velocity.x, velocity.y, velocity.z);
}

void CNoise::ApplyBus() const {
    const AudioBus* bus = emitter ? emitter->own_bus() : nullptr;
    ZVOpenAL_SetSourceBus(source, bus ? &bus->mix() : nullptr);
}

void CNoise::ApplyLoop() const {
    if (plays_compressed) return GetChannel().SetLoop(loop);
    if (Audio_IsPlayQueueId(sound_id)) return;
    const auto lock = ZVOpenAL_Lock();
    alSourcei(source, AL_LOOPING, loop.enabled);
    // Each point is limited by the other, so the buffer's old end must not hold the new start back.
    ZVOpenAL_SetBufferLoopPoint(source, AL_BUFFER_LOOP_END, 0);
    ZVOpenAL_SetBufferLoopPoint(source, AL_BUFFER_LOOP_START, loop.start);
    ZVOpenAL_SetBufferLoopPoint(source, AL_BUFFER_LOOP_END, loop.end);
}

void CNoise::SetListenerMask(int mask) {
    listener_mask = mask;
    if (plays_compressed) GetChannel().SetListenerMask(mask);
    ZVOpenAL_SetSourceListenerMask(source, mask);
}

SOggChannel& CNoise::GetChannel() const { return g_Audio.ogg.GetChannel(source_index); }

CNoise* Audio_FindVoice(int instance) {
    for (CNoise& voice : g_Audio.voices)
        if (voice.instance_id == instance && voice.IsLive()) return &voice;
    return nullptr;
}

// A queue that has run empty may lose its voice to another sound.
CNoise* Audio_FindQueueVoice(int queue_id) {
    const cAudio_Sound* queue = Audio_GetSound(queue_id);
    if (!queue || static_cast<size_t>(queue->queue_voice) >= g_Audio.voices.size()) return nullptr;
    CNoise& voice = g_Audio.voices[queue->queue_voice];
    return voice.sound_id == queue_id && voice.stop_countdown == 0 ? &voice : nullptr;
}

CNoise* Audio_AllocateVoice(int sound_id, float priority) {
    if (CNoise* own = Audio_FindQueueVoice(sound_id)) return own;
    if (CNoise* idle = find_idle_voice()) return idle;
    return steal_voice(priority, Audio_GetSound(sound_id)->plays_compressed());
}

void Audio_SetUpVoice(CNoise& voice, cAudio_Sound& sound, const SoundPlayParams& params) {
    const bool is_queue = sound.kind == SoundKind::PlayQueue;
    const auto* on = std::get_if<SoundPlayParams::OnEmitter>(&params.place);
    voice.stop_countdown = 0;
    voice.instance_id = g_Audio.next_instance_id++;
    voice.sound_id = params.sound;
    voice.plays_compressed = sound.plays_compressed();
    voice.priority = params.priority;
    voice.loop = {params.loop && !is_queue, sound.loop.start, sound.loop.end};
    voice.gain = GainRamp(params.gain);
    voice.pitch = params.pitch;
    voice.listener_mask = params.listener_mask;
    voice.emitter = on ? slot_at(g_Audio.emitters, on->emitter) : nullptr;
    if (is_queue) sound.queue_voice = voice.source_index;

    const bool has_own_buffer = !is_queue && !voice.plays_compressed;
    alSourcei(voice.source, AL_LOOPING, 0);
    if (has_own_buffer) {
        alSourcei(voice.source, AL_BUFFER, sound.al_buffer);
        alSourcef(voice.source, AL_SEC_OFFSET, start_offset(sound, params));
        voice.ApplyLoop();
    }
    // A stream's source may run dry on the way, so its end is reported when its channel ends.
    ZVOpenAL_SetSourceInstance(voice.source, has_own_buffer ? voice.instance_id : 0);
    voice.ApplyGain();
    voice.ApplyPitch();
    voice.ApplyBus();
    place_source(voice, params);
}

bool Audio_StartVoice(CNoise& voice, cAudio_Sound& sound, const SoundPlayParams& params) {
    if (!(voice.plays_compressed ? start_stream(voice, sound, params) : start_source(voice, sound))) {
        voice.emitter = nullptr;
        return false;
    }
    voice.stopped = false;
    voice.active = true;
    return true;
}

bool Audio_VoiceIsPlaying(const CNoise& voice) {
    return voice.IsLive() &&
           (voice.plays_compressed ? voice.GetChannel().IsPlaying() : IsPlayingOrPaused(voice.source));
}

void Audio_StopVoice(CNoise& voice, bool immediate) {
    if (!voice.active && !holds_queued_buffers(voice)) return;
    EndOfPlaybackManager_MarkStopped(voice.instance_id);
    if (!immediate) {
        if (voice.stop_countdown != 0) return;
        voice.stop_countdown = 1;
        voice.priority = kFadingPriority;
        voice.gain = GainRamp(0);
        voice.ApplyGain();
    } else if (voice.plays_compressed) {
        voice.stopped = true;
        voice.GetChannel().Stop();
    } else {
        alSourceStop(voice.source);
        Audio_ReleaseVoice(voice);
    }
}

void Audio_StopVoicesOf(int sound_id, bool immediate) {
    for (CNoise& voice : g_Audio.voices)
        if (voice.sound_id == sound_id && !voice.stopped) Audio_StopVoice(voice, immediate);
}

void Audio_ReleaseVoice(CNoise& voice) {
    voice.active = false;
    voice.stop_countdown = 0;
    voice.stopped = false;
    voice.emitter = nullptr;
    if (Audio_IsPlayQueueId(voice.sound_id)) Audio_DrainQueue(voice, true);
    alSourcei(voice.source, AL_BUFFER, 0);
}

void Audio_ReleaseEndedVoices() {
    for (CNoise& voice : g_Audio.voices) {
        if (!voice.active || Audio_IsPlayQueueId(voice.sound_id)) continue;
        if (voice.plays_compressed ? voice.GetChannel().IsPlaying() : IsPlayingOrPaused(voice.source))
            continue;
        EndOfPlaybackManager_ReportEnded(voice.instance_id);
        Audio_ReleaseVoice(voice);
    }
}

void Audio_TickVoices(int64_t now) {
    for (CNoise& voice : g_Audio.voices) {
        if (voice.stop_countdown != 0 && !voice.stopped && ++voice.stop_countdown == kStopTick)
            Audio_StopVoice(voice, true);
        if (!voice.IsLive()) continue;
        voice.gain.Tick(now);
        voice.ApplyGain();
        if (voice.emitter) voice.ApplyMotion(voice.emitter->position, voice.emitter->velocity);
    }
}

}  // namespace skl
