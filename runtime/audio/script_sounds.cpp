#include "runtime/audio/groups.h"
#include "runtime/audio/state.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/storage/async.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

using Command = COggSyncGroup::Command;

constexpr int kLowestBufferRate = 8000;
constexpr int kLowestQueueRate = 1000;
constexpr int kHighestRate = 48000;
constexpr float kQueuePriority = 10;

bool check_type(const char* function, BufferType type) {
    if (type == BufferType::U8 || type == BufferType::S16) return true;
    Error_Raise("%s: unsupported format (use buffer_u8,buffer_s16)", function);
    return false;
}

bool check_channels(const char* function, AudioChannels channels) {
    if (channels >= AudioChannels::Mono && channels <= AudioChannels::ThreeD) return true;
    Error_Raise("%s: channels should be audio_mono, audio_stereo, or audio_3d", function);
    return false;
}

bool check_buffer(const IBuffer* buffer, int index) {
    if (!buffer)
        g_ReleaseConsole.Output("audio_create_buffer_sound: Invalid buffer id: %d\n", index);
    else if (buffer->kind() == BufferKind::Grow)
        g_ReleaseConsole.Output("audio_create_buffer_sound: unsupported buffer type (buffer_grow)\n");
    else if (buffer->GetUsedSize() == 0)
        g_ReleaseConsole.Output("audio_create_buffer_sound: not queueing data, buffer %d is empty\n", index);
    else
        return true;
    return false;
}

cAudio_Sound* find_in(const Slots<cAudio_Sound>& table, int first_id, int id) {
    return id >= first_id ? slot_at(table, id - first_id) : nullptr;
}

// Frees the buffer sound behind an AL buffer, and gives the index of its byte buffer.
int free_queued_sound(int al_buffer) {
    for (auto& sound : g_Audio.buffer_sounds)
        if (sound && sound->al_buffer == al_buffer) return std::exchange(sound, nullptr)->buffer_index;
    return -1;
}

CNoise* take_queue_voice(int queue_id, cAudio_Sound& queue) {
    if (CNoise* voice = Audio_FindQueueVoice(queue_id)) return voice;
    CNoise* voice = Audio_AllocateVoice(queue_id, kQueuePriority);
    if (voice) Audio_SetUpVoice(*voice, queue, SoundPlayParams::InitPlain(queue_id, kQueuePriority, false));
    return voice;
}

bool has_active_voice(int sound_id) {
    return std::any_of(g_Audio.voices.begin(), g_Audio.voices.end(),
                       [=](const CNoise& voice) { return voice.active && voice.sound_id == sound_id; });
}

std::optional<float> gain_of(int sound_id) {
    const cAudio_Sound* sound = Audio_GetSound(sound_id);
    return sound ? std::optional(sound->gain.current()) : std::nullopt;
}

void send(int index, Command command) {
    COggSyncGroup* group = g_Audio.ogg.FindSyncGroup(index);
    if (!group) return;
    group->RefreshGains(gain_of);
    group->Send(command);
}

COggSyncGroup::State state_of(int index) {
    const COggSyncGroup* group = g_Audio.ogg.FindSyncGroup(index);
    return group ? group->GetState() : COggSyncGroup::State::Stopped;
}

int create_buffer_sound(int buffer_index, PcmFormat format, int offset, int length) {
    constexpr const char* kFunction = "audio_create_buffer_sound";
    if (!g_Audio.running) return -1;
    const std::shared_ptr<IBuffer> buffer = Buffer_Share(buffer_index);
    if (!check_type(kFunction, format.type) || !check_buffer(buffer.get(), buffer_index) ||
        !check_channels(kFunction, format.channels))
        return -1;
    offset = std::max(offset, 0);
    if (buffer->GetUsedSize() < int64_t{offset} + std::max(length, 0)) {
        g_ReleaseConsole.Output("%s: not enough data in buffer to create sound with offset %d length %d",
                                kFunction, offset, length);
        return -1;
    }

    auto sound = std::make_unique<cAudio_Sound>(SoundKind::Pcm);
    sound->channels = format.channels == AudioChannels::Stereo ? 2 : 1;
    sound->al_buffer = al::alGenBuffer();
    const ByteView rest = buffer->UsedBytes().subspan(offset);
    al::alBufferData(sound->al_buffer, al::FormatOf(sound->channels, Buffer_TypeSize(format.type)),
                     length == 0 ? rest : rest.first(std::max(length, 0)), format.rate);
    if (al::Audio_ReportALError("Audio_CreateBufferSound(2)")) {
        g_ReleaseConsole.Output("%s: can't create buffer from this data - please check the parameters",
                                kFunction);
        return -1;
    }
    al::ZVOpenAL_SetBufferOwnsData(sound->al_buffer, buffer->ShareBlock());
    sound->buffer_index = buffer_index;
    sound->byte_buffer = buffer;
    ++buffer->references;
    return kFirstBufferSoundId + put_in_free_slot(g_Audio.buffer_sounds, std::move(sound));
}

}  // namespace

int Audio_CreateBufferSound(int buffer, PcmFormat format, int offset, int length) {
    format.rate = std::clamp(format.rate, kLowestBufferRate, kHighestRate);
    return create_buffer_sound(buffer, format, offset, length);
}

bool Audio_FreeBufferSound(int id) {
    if (!find_in(g_Audio.buffer_sounds, kFirstBufferSoundId, id)) return false;
    Audio_StopVoicesOf(id, true);
    g_Audio.buffer_sounds[id - kFirstBufferSoundId].reset();
    return true;
}

int Audio_CreatePlayQueue(PcmFormat format) {
    constexpr const char* kFunction = "audio_create_play_queue";
    if (!g_Audio.running || !check_channels(kFunction, format.channels) ||
        !check_type(kFunction, format.type))
        return -1;
    auto queue = std::make_unique<cAudio_Sound>(SoundKind::PlayQueue);
    queue->length = 0;
    queue->queue_format = {format.type, std::clamp(format.rate, kLowestQueueRate, kHighestRate),
                           format.channels};
    const int id = kFirstPlayQueueId + put_in_free_slot(g_Audio.queues, std::move(queue));
    g_ReleaseConsole.Output("create queue %d\n", id);
    return id;
}

int Audio_QueueBufferSound(int queue_id, int buffer, int offset, int length) {
    if (!g_Audio.running) return -1;
    cAudio_Sound* queue = find_in(g_Audio.queues, kFirstPlayQueueId, queue_id);
    if (!queue) {
        g_ReleaseConsole.Output("audio_queue_buffer_sound: Invalid queue id: %d\n", queue_id);
        return -1;
    }
    const int sound = create_buffer_sound(buffer, queue->queue_format, offset, length);
    if (sound < 0) {
        g_ReleaseConsole.Output("audio_queue_buffer_sound: Invalid buffer sound id: %d\n", sound);
        return -1;
    }
    const CNoise* voice = take_queue_voice(queue_id, *queue);
    if (!voice) {
        g_ReleaseConsole.Output("audio_queue_buffer_sound: Failed to find free voice\n");
        Audio_FreeBufferSound(sound);
        return -1;
    }
    al::alSourceQueueBuffer(voice->source, Audio_GetSound(sound)->al_buffer);
    al::Audio_ReportALError("audio_queue_buffer_sound (queueing buffer)");
    return voice->instance_id;
}

void Audio_DrainQueue(const CNoise& voice, bool shutdown) {
    for (int processed = al::alGetSourcei(voice.source, al::AL_BUFFERS_PROCESSED); processed > 0;
         --processed) {
        const int buffer = free_queued_sound(al::alSourceUnqueueBuffer(voice.source));
        const int map = DS_Map_CreateWithPairs(
            {{"queue_id", voice.sound_id}, {"buffer_id", buffer}, {"queue_shutdown", shutdown}});
        Async_PostEvent(map, kAsyncAudioPlayback);
    }
}

bool Audio_FreePlayQueue(int id) {
    if (!find_in(g_Audio.queues, kFirstPlayQueueId, id)) return false;
    Audio_StopVoicesOf(id, true);
    g_Audio.queues[id - kFirstPlayQueueId].reset();
    return true;
}

int Audio_CreateStream(std::string_view file_name) {
    if (!g_Audio.running) return -1;
    auto stream = std::make_unique<cAudio_Sound>(SoundKind::Streamed);
    stream->name = stream->file_name = file_name;
    stream->stream_path = LoadSave_FindFile(file_name);
    stream->length = 0;
    if (stream->stream_path.empty()) {
        g_ReleaseConsole.Output("audio_create_stream : could not file file '%s'\n", stream->name.c_str());
        return -1;
    }
    return kFirstStreamId + put_in_free_slot(g_Audio.streams, std::move(stream));
}

bool Audio_DestroyStream(int id) {
    if (id < kFirstStreamId || Audio_IsInstanceId(id)) {
        g_ReleaseConsole.Output("audio_destroy_stream : Invalid stream id: %d\n", id);
        return false;
    }
    cAudio_Sound* stream = Audio_GetSound(id);
    if (!stream) return false;
    Audio_StopVoicesOf(id, true);
    stream->destroyed = true;  // its id must not be given out again while voices still carry it
    return true;
}

void Audio_TickScriptSounds() {
    for (int slot = 0; slot < std::ssize(g_Audio.queues); ++slot)
        if (const CNoise* voice = Audio_FindQueueVoice(kFirstPlayQueueId + slot))
            Audio_DrainQueue(*voice, false);
    for (int slot = 0; slot < std::ssize(g_Audio.streams); ++slot) {
        auto& stream = g_Audio.streams[slot];
        if (stream && stream->destroyed && !has_active_voice(kFirstStreamId + slot)) stream.reset();
    }
    for (int index = 0; index < g_Audio.ogg.SyncGroupSlots(); ++index)
        if (COggSyncGroup* group = g_Audio.ogg.FindSyncGroup(index)) group->RefreshGains(gain_of);
}

int Audio_CreateSyncGroup(bool looping) {
    return g_Audio.running ? g_Audio.ogg.CreateSyncGroup(looping) : -1;
}
void Audio_DestroySyncGroup(int group) { g_Audio.ogg.DestroySyncGroup(group); }

int Audio_PlayInSyncGroup(int index, int sound_id) {
    if (!g_Audio.running) return -1;
    cAudio_Sound* sound = Audio_GetSound(sound_id);
    if (!sound) {
        g_ReleaseConsole.Output("Error: no sound exists for soundid %d\n", sound_id);
    } else if (!sound->plays_compressed()) {
        g_ReleaseConsole.Output("Error: cannot play uncompressed sounds in a sync group\n");
    } else if (!AudioGroup_IsLoaded(sound->group)) {
        g_ReleaseConsole.Output("%s: Audio Group %d is not loaded\n", sound->name.c_str(), sound->group);
    } else if (std::optional<OggSource> source = Audio_RequireOggSource(*sound)) {
        if (sound->sample_rate == 0) Audio_ReadStreamInfo(*sound);
        const int channels = sound->sample_rate > 0 ? sound->channels : 0;
        if (COggSyncGroup* group = g_Audio.ogg.FindSyncGroup(index))
            return group->AddTrack({sound_id, std::move(*source), channels});
    }
    return -1;
}

void Audio_StartSyncGroup(int group) { send(group, Command::Start); }
void Audio_StopSyncGroup(int group) { send(group, Command::Stop); }
void Audio_PauseSyncGroup(int group) { send(group, Command::Pause); }
void Audio_ResumeSyncGroup(int group) { send(group, Command::Resume); }
bool Audio_IsSyncGroupPlaying(int group) { return state_of(group) != COggSyncGroup::State::Stopped; }
bool Audio_IsSyncGroupPaused(int group) { return state_of(group) == COggSyncGroup::State::Paused; }

float Audio_GetSyncGroupTrackPosition(int index) {
    const COggSyncGroup* group = g_Audio.ogg.FindSyncGroup(index);
    return group ? group->GetTrackPosition() : -1;
}

}  // namespace skl
