// The records of the audio front end, and the operations that its files share. Not for use outside audio/.
#pragma once

#include <optional>

#include "runtime/audio/al/al.h"
#include "runtime/audio/al/capture.h"
#include "runtime/audio/audio.h"
#include "runtime/audio/emitters.h"
#include "runtime/audio/gain_ramp.h"
#include "runtime/audio/ogg/ogg_audio.h"
#include "runtime/audio/script_sounds.h"
#include "runtime/base/slots.h"
#include "runtime/core/collector/gc.h"

namespace skl {

enum class SoundKind {
    Pcm,           // a WAV image or a script's buffer, played from an AL buffer
    Decompressed,  // an Ogg image, decoded into an AL buffer when it is loaded
    Compressed,    // an Ogg image, decoded while it plays
    Streamed,      // an Ogg file, decoded while it plays
    PlayQueue,
};

struct cAudio_Sound {
    explicit cAudio_Sound(SoundKind sound_kind) : kind(sound_kind) {}
    ~cAudio_Sound();
    cAudio_Sound(const cAudio_Sound&) = delete;
    cAudio_Sound& operator=(const cAudio_Sound&) = delete;

    bool plays_compressed() const { return kind == SoundKind::Compressed || kind == SoundKind::Streamed; }

    const SoundKind kind;
    std::string name;
    std::string file_name;
    std::string stream_path;  // found on first use
    int group = 0;
    int audo_index = -1;
    ByteView encoded;
    std::shared_ptr<const void> encoded_owner;  // a group's file; null for the data file
    int al_buffer = 0;

    GainRamp gain;
    float pitch = 1;
    SoundLoop loop;  // the points that new voices start with
    float start_position = 0;
    float length = -1;  // not known unless above 0
    int sample_rate = 0;
    int channels = 1;

    // Of a buffer sound.
    int buffer_index = -1;
    std::shared_ptr<IBuffer> byte_buffer;
    // Of a play queue.
    PcmFormat queue_format;
    int queue_voice = -1;
    // Of a stream.
    bool destroyed = false;
};

struct CEmitter {
    AudioBus* own_bus() const;  // null for the main bus

    bool active = true;
    Vector3 position;
    Vector3 velocity;
    AudioFalloff falloff{100, 100000, 1};
    float gain = 1;
    float pitch = 1;
    int listener_mask = 1;
    Rooted bus;
};

// A voice: what plays on one AL source.
struct CNoise {
    // Playing or paused, and not on its way out.
    bool IsLive() const { return active && stop_countdown == 0 && !stopped; }
    float ComputeGain() const;
    float ComputePitch() const;
    void ApplyGain() const { al::alSourcef(source, al::AL_GAIN, ComputeGain()); }
    void ApplyPitch() const { al::alSourcef(source, al::AL_PITCH, ComputePitch()); }
    void ApplyFalloff(const AudioFalloff& falloff) const;
    void ApplyMotion(Vector3 position, Vector3 velocity) const;
    void ApplyBus() const;
    void ApplyLoop() const;
    void SetListenerMask(int mask);
    SOggChannel& GetChannel() const;

    int source_index = 0;
    int source = 0;
    bool active = false;
    int stop_countdown = 0;  // ticks since a faded stop began
    bool stopped = false;    // its stream has been told to stop, and has yet to
    bool plays_compressed = false;
    int instance_id = -1;
    int sound_id = -1;
    float priority = 0;
    SoundLoop loop{};
    GainRamp gain{};
    float pitch = 1;
    int listener_mask = 1;
    CEmitter* emitter = nullptr;
};

enum class AudioGroupState { Unloaded, Loading, Loaded, Unloading };

struct AudioGroupInfo {
    std::string name = "<undefined>";
    AudioGroupState state = AudioGroupState::Unloaded;
    GainRamp gain;
    std::vector<cAudio_Sound*> items;
    // Made by the loader, one for each item; the main thread takes them once all are counted.
    std::vector<int> loaded_buffers;
    std::atomic<int> loaded_count = 0;
    Thread loader;
};

struct SRecordingInfo {
    std::string device_name;
    std::unique_ptr<al::CaptureDevice> device;
};

// Members that run threads come after what those threads read, so that they stop first.
struct AudioState {
    bool running = false;
    OfflineSoundOutput* offline = nullptr;  // the output, when audio runs without threads
    std::optional<FramePacer> pacer;        // when that output follows the clock

    Slots<cAudio_Sound> assets;
    Slots<cAudio_Sound> buffer_sounds;
    Slots<cAudio_Sound> queues;
    Slots<cAudio_Sound> streams;
    Slots<AudioGroupInfo> groups;

    std::vector<int> sources;
    std::deque<CNoise> voices;  // grows up to one for each source
    int next_instance_id = kFirstSoundInstanceId + 1;
    COggAudio ogg;

    Slots<CEmitter> emitters;
    AudioListener listener;
    int default_listener_mask = 1;
    int falloff_model = 0;
    Rooted main_bus;

    std::vector<std::string> capture_devices;
    Slots<SRecordingInfo> recorders;
};

extern AudioState g_Audio;

// sounds.cpp
cAudio_Sound* Audio_GetSound(int sound_id);
// The sound itself, or the one that a live instance plays.
int Audio_SoundIdOf(int id);
// Nothing, with a message, for a streamed sound whose file is missing.
std::optional<OggSource> Audio_RequireOggSource(cAudio_Sound& sound);
void Audio_ReadStreamInfo(cAudio_Sound& sound);
// The AL buffer for its encoded data, or 0. Changes nothing, so a loader may call it.
int Audio_PrepareSoundData(const cAudio_Sound& sound);
// The entries of a chunk AUDO; nothing for those that lie outside their file.
std::vector<std::optional<ByteView>> Audio_ReadEntries(DataReader body);
void Audio_AssignEntries(const std::vector<std::optional<ByteView>>& entries, int group,
                         const std::shared_ptr<const void>& owner);

// voices.cpp
CNoise* Audio_FindVoice(int instance);  // only a live one
CNoise* Audio_FindQueueVoice(int queue_id);
CNoise* Audio_AllocateVoice(int sound_id, float priority);
void Audio_SetUpVoice(CNoise& voice, cAudio_Sound& sound, const SoundPlayParams& params);
bool Audio_StartVoice(CNoise& voice, cAudio_Sound& sound, const SoundPlayParams& params);
bool Audio_VoiceIsPlaying(const CNoise& voice);
void Audio_StopVoice(CNoise& voice, bool immediate);
void Audio_StopVoicesOf(int sound_id, bool immediate);
void Audio_ReleaseVoice(CNoise& voice);
void Audio_ReleaseEndedVoices();
void Audio_TickVoices(int64_t now);

// The other files' shares of the tick.
void AudioGroup_Tick(int64_t now);
void Audio_ApplyListener();
int Audio_GetDistanceModel();
void Audio_DrainQueue(const CNoise& voice, bool shutdown);
void Audio_TickScriptSounds();
void Audio_TickRecorders();

}  // namespace skl
