// The records of the audio layer, shared by its calls and the mixer. One lock guards them all.
#pragma once

#include <limits>
#include <optional>
#include <unordered_map>

#include "runtime/audio/al/al.h"
#include "runtime/audio/al/panning.h"
#include "runtime/audio/al/soundtrack.h"
#include "runtime/base/vector.h"
#include "runtime/core/threads/thread.h"

namespace skl::al {

struct ALbuffer {
    int id = 0;
    ByteView samples;
    std::shared_ptr<const void> owner;
    int channels = 0;
    int bytes_per_sample = 0;
    int frequency = 0;
    uint32_t frames = 0;
    uint32_t loop_start = 0;  // below the loop end, unless there are no frames
    uint32_t loop_end = 0;
    std::string name;
};

// A place in a source's buffers.
struct PlayPosition {
    static constexpr int kFractionBits = 14;
    static constexpr uint32_t kOneFrame = 1 << kFractionBits;

    ALbuffer* buffer = nullptr;
    uint64_t frame = 0;
    uint32_t fraction = 0;
    bool in_loop = false;  // stays set when the loop's end is moved behind the frame
};

// What the listener gets of a source.
struct SourceParams {
    SpeakerGains gains{};  // by output channel
    float doppler_ratio = 1;
};

struct ALsource {
    bool is_audible() const { return at.buffer && (state == AL_PLAYING || is_fading()); }
    // A pause takes effect at once, but one more block is heard, down to silence.
    bool is_fading() const { return state == AL_PAUSED && !first_block && previous.gains != SpeakerGains{}; }
    bool has_started() const { return state == AL_PLAYING || state == AL_PAUSED; }
    ALbuffer* queued_after(const ALbuffer* buffer) const;

    int id = 0;
    bool deleted = false;
    int state = AL_INITIAL;
    PlayPosition at;
    std::vector<ALbuffer*> queue;
    int processed = 0;
    bool looping = false;
    int listener_mask = 1;
    int instance = 0;
    MixBus* bus = nullptr;

    float pitch = 1;
    float gain = 1;
    float min_gain = 0;
    float max_gain = 1;
    bool non_positional = false;
    bool relative = false;
    Vector3 position;
    Vector3 velocity;
    Vector3 direction;
    float cone_inner_angle = 360;
    float cone_outer_angle = 360;
    float cone_outer_gain = 0;
    int distance_model = AL_INVERSE_DISTANCE_CLAMPED;
    float reference_distance = 1;
    float max_distance = std::numeric_limits<float>::max();
    float rolloff_factor = 1;
    float doppler_factor = 1;

    // The mixer's memory of the last block.
    uint64_t next_frame = 0;   // which would have followed it, wherever the source has been moved since
    bool first_block = false;  // still to come: nothing has been heard since the start
    int64_t start_time = 0;
    int frames_skipped = 0;  // at the head of the block in which it started
    float gain_applied = 1;
    SourceParams previous;
};

struct Listener {
    Vector3 position;
    Vector3 velocity;
    Vector3 at{0, 0, -1};
    Vector3 up{0, 1, 0};
    float gain = 1;
};

struct ALCdevice_struct {
    SoundFormat format;
    Panning panning;
    int listener_mask = 1;
    std::unique_ptr<SoundOutput> output{};
};

struct ALCcontext_struct {
    explicit ALCcontext_struct(const SoundFormat& format) : device{format, Panning(format.channels)} {}

    ALsource* find_source(int id);
    ALbuffer* find_buffer(int id);

    Mutex lock{"ALC"};
    ALCdevice_struct device;
    Listener listener;
    int distance_model = AL_NONE;  // only kept: every source has its own
    int next_listener_mask = 1;
    int64_t frame_time = 0;
    std::optional<int64_t> last_mix_time;

    std::vector<ALsource> sources;  // at id - 1
    std::vector<int> free_sources;
    std::unordered_map<int, ALbuffer> buffers;
    int next_buffer_id = 1;
    Soundtrack soundtrack;
};

// Null outside ZVOpenAL_Init and ZVOpenAL_DestroyContext.
ALCcontext_struct* ZVOpenAL_GetContext();

void set_error(int code);

// A record together with the lock that guards it; false when there is no such record.
template <typename Record>
struct Locked {
    explicit operator bool() const { return record != nullptr; }
    Record* operator->() const { return record; }
    Record& operator*() const { return *record; }

    std::unique_lock<std::recursive_mutex> lock;
    Record* record;
};

Locked<ALCcontext_struct> lock_context();
Locked<ALsource> lock_source(int id);
Locked<ALbuffer> lock_buffer(int id);

}  // namespace skl::al
