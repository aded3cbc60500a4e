// The operations on sounds and their instances, in terms of voices.
#include "runtime/audio/end_of_playback.h"
#include "runtime/audio/groups.h"
#include "runtime/audio/state.h"
#include "runtime/core/reports/console.h"

namespace skl {
namespace {

using namespace al;

constexpr float kLowestPitch = 0.0039f;
constexpr float kHighestPitch = 256;

cAudio_Sound* find_sound(int id) { return g_Audio.running ? Audio_GetSound(id) : nullptr; }

bool is_named_by(const CNoise& voice, int id) {
    return voice.IsLive() && (Audio_IsInstanceId(id) ? voice.instance_id : voice.sound_id) == id;
}

template <typename Visit>
void for_each_voice(int id, Visit visit) {
    for (CNoise& voice : g_Audio.voices)
        if (is_named_by(voice, id)) visit(voice);
}

bool any_voice(int id, bool (*test)(const CNoise&)) {
    return std::any_of(g_Audio.voices.begin(), g_Audio.voices.end(),
                       [&](const CNoise& voice) { return is_named_by(voice, id) && test(voice); });
}

// Prints why the request must fail, if it must.
bool Audio_CheckPlayParams(const SoundPlayParams& params, const cAudio_Sound* sound) {
    const auto* on = std::get_if<SoundPlayParams::OnEmitter>(&params.place);
    if (!sound)
        g_ReleaseConsole.Output("Error: No sound found for asset index %d\n", params.sound);
    else if (!AudioGroup_IsLoaded(sound->group))
        g_ReleaseConsole.Output("Error: Audio group for %s (%d) is not loaded\n", sound->name.c_str(),
                                sound->group);
    else if (on && !slot_at(g_Audio.emitters, on->emitter))
        g_ReleaseConsole.Output("Error: No emitter found for index %d\n", on->emitter);
    else if (on && !Audio_EmitterExists(on->emitter))
        g_ReleaseConsole.Output("Error: Emitter %d is inactive\n", on->emitter);
    else
        return false;
    return true;
}

bool voice_is_paused(const CNoise& voice) {
    return voice.plays_compressed ? voice.GetChannel().IsPaused()
                                  : alGetSourcei(voice.source, AL_SOURCE_STATE) == AL_PAUSED;
}

void Audio_PauseVoice(const CNoise& voice) {
    if (voice.plays_compressed) return voice.GetChannel().SetPaused(true);
    const auto lock = ZVOpenAL_Lock();  // or the sound might end in between, and be paused at its start
    if (alGetSourcei(voice.source, AL_SOURCE_STATE) == AL_PLAYING) alSourcePause(voice.source);
}

void Audio_ResumeVoice(const CNoise& voice) {
    if (voice.plays_compressed) return voice.GetChannel().SetPaused(false);
    if (voice_is_paused(voice)) ZVOpenAL_PlayWithListenerMask(voice.source, voice.listener_mask);
}

double limited(double value, double least, double most) {
    return value > least ? std::max(std::min(value, most), least) : least;
}

// These give what they have stored.
double move_loop_start(SoundLoop& loop, double seconds, double length) {
    return loop.start = limited(seconds, 0, loop.end > 0 ? loop.end : length);
}

double move_loop_end(SoundLoop& loop, double seconds, double length) {
    return loop.end = seconds > 0 ? limited(seconds, loop.start, length) : 0;
}

void set_loop_point(int id, double seconds, double (*move)(SoundLoop&, double, double)) {
    if (Audio_IsPlayQueueId(Audio_SoundIdOf(id))) return;
    const double length = Audio_GetSoundLength(id);
    if (cAudio_Sound* sound = find_sound(id)) seconds = move(sound->loop, seconds, length);
    for_each_voice(id, [&](CNoise& voice) {
        move(voice.loop, seconds, length);
        voice.ApplyLoop();
    });
}

// A property that sounds and voices both have.
template <typename Value>
Value* find_property(int id, Value cAudio_Sound::*of_sound, Value CNoise::*of_voice) {
    if (cAudio_Sound* sound = find_sound(id)) return &(sound->*of_sound);
    CNoise* voice = Audio_FindVoice(id);
    return voice ? &(voice->*of_voice) : nullptr;
}

SoundLoop loop_of(int id) {
    const SoundLoop* loop = find_property(id, &cAudio_Sound::loop, &CNoise::loop);
    return loop ? *loop : SoundLoop();
}

}  // namespace

SoundPlayParams SoundPlayParams::InitOnEmitter(int emitter, int sound, bool loop, float priority) {
    SoundPlayParams params{sound, priority, loop, OnEmitter{emitter}};
    if (const CEmitter* record = slot_at(g_Audio.emitters, emitter))
        params.listener_mask = record->listener_mask;
    return params;
}

int Audio_PlaySound(const SoundPlayParams& params) {
    if (!g_Audio.running) return -1;
    cAudio_Sound* sound = Audio_GetSound(params.sound);
    if (Audio_CheckPlayParams(params, sound)) return -1;
    CNoise* voice = Audio_AllocateVoice(params.sound, params.priority);
    if (!voice) return -1;

    Audio_ReportALError("Before playing sound");
    Audio_SetUpVoice(*voice, *sound, params);
    if (sound->kind != SoundKind::PlayQueue) EndOfPlaybackManager_AddVoice(voice->instance_id, params.sound);
    if (!Audio_StartVoice(*voice, *sound, params)) {
        EndOfPlaybackManager_Forget(voice->instance_id);
        return -1;
    }
    Audio_ReportALError("After playing sound");
    return voice->instance_id;
}

void Audio_StopSound(int id) {
    if (!Audio_IsInstanceId(id)) return Audio_StopVoicesOf(id, false);
    if (CNoise* voice = Audio_FindVoice(id)) Audio_StopVoice(*voice, false);
}

void Audio_StopAll(bool immediate) {
    for (CNoise& voice : g_Audio.voices) Audio_StopVoice(voice, immediate);
    for (int group = 0; group < g_Audio.ogg.SyncGroupSlots(); ++group) Audio_StopSyncGroup(group);
}

void Audio_PauseSound(int id) { for_each_voice(id, Audio_PauseVoice); }
void Audio_ResumeSound(int id) { for_each_voice(id, Audio_ResumeVoice); }

void Audio_PauseAll() {
    for (const CNoise& voice : g_Audio.voices)
        if (voice.active) Audio_PauseVoice(voice);
    for (int group = 0; group < g_Audio.ogg.SyncGroupSlots(); ++group)
        if (Audio_IsSyncGroupPlaying(group)) Audio_PauseSyncGroup(group);
}

void Audio_ResumeAll() {
    for (const CNoise& voice : g_Audio.voices)
        if (voice.active) Audio_ResumeVoice(voice);
    for (int group = 0; group < g_Audio.ogg.SyncGroupSlots(); ++group) Audio_ResumeSyncGroup(group);
}

bool Audio_IsPlaying(int id) { return any_voice(id, Audio_VoiceIsPlaying); }
bool Audio_IsPaused(int id) { return any_voice(id, voice_is_paused); }

void Audio_SetSoundGain(int id, float gain, int milliseconds) {
    if (GainRamp* ramp = find_property(id, &cAudio_Sound::gain, &CNoise::gain))
        ramp->Set(at_least_zero(gain), milliseconds);
    for_each_voice(id, [](const CNoise& voice) { voice.ApplyGain(); });
}

float Audio_GetSoundGain(int id) {
    const GainRamp* ramp = find_property(id, &cAudio_Sound::gain, &CNoise::gain);
    return ramp ? ramp->current() : 0;
}

void Audio_SetSoundPitch(int id, float pitch) {
    if (float* stored = find_property(id, &cAudio_Sound::pitch, &CNoise::pitch))
        *stored = static_cast<float>(limited(pitch, kLowestPitch, kHighestPitch));
    for_each_voice(id, [](const CNoise& voice) { voice.ApplyPitch(); });
}

float Audio_GetSoundPitch(int id) {
    const float* pitch = find_property(id, &cAudio_Sound::pitch, &CNoise::pitch);
    return pitch ? *pitch : 1;
}

void Audio_SetTrackPosition(int id, float seconds) {
    seconds = at_least_zero(seconds);
    if (Audio_IsPlayQueueId(id)) {
        g_ReleaseConsole.Output("Error: audio_sound_set_track_position not supported on sound queues.\n");
    } else if (cAudio_Sound* sound = find_sound(id)) {
        if (seconds < Audio_GetSoundLength(id)) sound->start_position = seconds;
    } else if (const CNoise* voice = Audio_FindVoice(id); voice && Audio_VoiceIsPlaying(*voice)) {
        if (voice->plays_compressed) return voice->GetChannel().Seek(seconds);
        alSourcef(voice->source, AL_SEC_OFFSET, seconds);
        Audio_ReportALError("Set track position failed");
    }
}

float Audio_GetTrackPosition(int id) {
    const bool is_queue = Audio_IsPlayQueueId(id);
    if (const cAudio_Sound* sound = find_sound(id); sound && !is_queue) return sound->start_position;
    const CNoise* voice = is_queue ? Audio_FindQueueVoice(id) : Audio_FindVoice(id);
    if (!voice) return 0;
    return voice->plays_compressed ? voice->GetChannel().GetPosition()
                                   : alGetSourcef(voice->source, AL_SEC_OFFSET);
}

void Audio_SetLoop(int instance, bool loop) {
    CNoise* voice = Audio_FindVoice(instance);
    if (!voice || Audio_IsPlayQueueId(voice->sound_id)) return;
    voice->loop.enabled = loop;
    voice->ApplyLoop();
}

bool Audio_GetLoop(int instance) { return loop_of(instance).enabled; }
void Audio_SetLoopStart(int id, double seconds) { set_loop_point(id, seconds, move_loop_start); }
double Audio_GetLoopStart(int id) { return loop_of(id).start; }
void Audio_SetLoopEnd(int id, double seconds) { set_loop_point(id, seconds, move_loop_end); }
double Audio_GetLoopEnd(int id) { return loop_of(id).end; }

void Audio_SetSoundListenerMask(int instance, int mask) {
    if (CNoise* voice = Audio_FindVoice(instance)) voice->SetListenerMask(mask);
}

int Audio_GetSoundListenerMask(int instance) {
    const CNoise* voice = Audio_FindVoice(instance);
    return voice ? voice->listener_mask : 1;
}

}  // namespace skl
