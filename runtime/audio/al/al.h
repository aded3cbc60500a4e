// The mixing layer: sources play buffers to a listener, and are mixed into the sound output.
//
// Any thread may call. Nothing throws: a failing call leaves a code for alGetError, which is kept per thread.
// Without a context, and for an id that names nothing, setters do nothing.
#pragma once

#include <memory>
#include <mutex>
#include <string_view>

#include "runtime/base/bytes.h"
#include "runtime/platform/sound_device.h"

namespace skl {
class MixBus;
}

namespace skl::al {

enum Error : int {
    AL_NO_ERROR = 0,
    AL_INVALID_NAME = 0xA001,
    AL_INVALID_ENUM = 0xA002,
    AL_INVALID_VALUE = 0xA003,
};

enum Parameter : int {
    AL_SOURCE_RELATIVE = 0x202,
    AL_CONE_INNER_ANGLE = 0x1001,
    AL_CONE_OUTER_ANGLE = 0x1002,
    AL_PITCH = 0x1003,
    AL_POSITION = 0x1004,
    AL_DIRECTION = 0x1005,
    AL_VELOCITY = 0x1006,
    AL_LOOPING = 0x1007,
    AL_BUFFER = 0x1009,
    AL_GAIN = 0x100A,
    AL_MIN_GAIN = 0x100D,
    AL_MAX_GAIN = 0x100E,
    AL_ORIENTATION = 0x100F,
    AL_SOURCE_STATE = 0x1010,
    AL_BUFFERS_QUEUED = 0x1015,
    AL_BUFFERS_PROCESSED = 0x1016,
    AL_BUFFER_LOOP_START = 0x1018,
    AL_BUFFER_LOOP_END = 0x1019,
    AL_REFERENCE_DISTANCE = 0x1020,
    AL_ROLLOFF_FACTOR = 0x1021,
    AL_CONE_OUTER_GAIN = 0x1022,
    AL_MAX_DISTANCE = 0x1023,
    AL_SEC_OFFSET = 0x1024,
    AL_SAMPLE_OFFSET = 0x1025,
    AL_BYTE_OFFSET = 0x1026,
    AL_SOURCE_TYPE = 0x1027,
    AL_FREQUENCY = 0x2001,
    AL_BITS = 0x2002,
    AL_CHANNELS = 0x2003,
    AL_SIZE = 0x2004,
    AL_DOPPLER_FACTOR = 0xC000,
    AL_DISTANCE_MODEL = 0xD000,
    AL_SOURCE_NON_POSITIONAL = 0xE000,
};

enum SourceState : int { AL_INITIAL = 0x1011, AL_PLAYING, AL_PAUSED, AL_STOPPED };
inline constexpr int AL_UNDETERMINED = 0x1030;

enum DistanceModel : int {
    AL_NONE = 0,
    AL_INVERSE_DISTANCE = 0xD001,
    AL_INVERSE_DISTANCE_CLAMPED,
    AL_LINEAR_DISTANCE,
    AL_LINEAR_DISTANCE_CLAMPED,
    AL_EXPONENT_DISTANCE,
    AL_EXPONENT_DISTANCE_CLAMPED,
    AL_INVERSE_DISTANCE_FADE,
    AL_EXPONENT_DISTANCE_FADE,
};

enum Format : int {
    AL_FORMAT_MONO8 = 0x1100,
    AL_FORMAT_MONO16,
    AL_FORMAT_STEREO8,
    AL_FORMAT_STEREO16,
    AL_FORMAT_MONO_FLOAT32 = 0x10010,
    AL_FORMAT_STEREO_FLOAT32,
    AL_FORMAT_MONO_DOUBLE_EXT,
    AL_FORMAT_STEREO_DOUBLE_EXT,
};

// The format of such samples, or 0.
int FormatOf(int channels, int bytes_per_sample);

// The context. Only these two are for the main thread alone, while no other thread uses the layer.
// ZVOpenAL_Init starts the output, and fails when there is a context already.
bool ZVOpenAL_Init(std::unique_ptr<SoundOutput> output);
void ZVOpenAL_DestroyContext();

// The system's output, or else the null output, with a message.
std::unique_ptr<SoundOutput> ZVOpenAL_OpenOutputDevice();
// 48000 Hz stereo without a context.
SoundFormat ZVOpenAL_GetOutputFormat();

// Keeps the mixer out, so that several calls act as one. It may be taken again by its holder.
[[nodiscard]] std::unique_lock<std::recursive_mutex> ZVOpenAL_Lock();

// Sources that start from now on are placed in the next block according to this time.
void ZVOpenAL_SetFrameTime(int64_t microseconds);

int alGetError();

// Sources. A deleted source's id is used again, with default properties.
int alGenSource();
void alDeleteSource(int source);
void alSourcef(int source, int parameter, float value);
void alSourcei(int source, int parameter, int value);
void alSource3f(int source, int parameter, float x, float y, float z);
float alGetSourcef(int source, int parameter);
int alGetSourcei(int source, int parameter);
void alSourcePlay(int source);  // from where it stands
void alSourcePause(int source);
void alSourceStop(int source);
void alSourceQueueBuffer(int source, int buffer);
int alSourceUnqueueBuffer(int source);  // the oldest, if it is processed; else 0 and an error
void alDistanceModel(int model);

void ZVOpenAL_SetSourceBus(int source, MixBus* bus);  // null is the main bus
void ZVOpenAL_ForgetBus(const MixBus* bus);
void ZVOpenAL_SetSourceListenerMask(int source, int mask);
void ZVOpenAL_SetNextListenerMask(int mask);  // for the next alSourcePlay
void ZVOpenAL_PlayWithListenerMask(int source, int mask);
// Whether the last block of a paused source is still to be mixed.
bool ZVOpenAL_IsFading(int source);
// The sound instance that has ended when the source runs out of data; 0 for none.
void ZVOpenAL_SetSourceInstance(int source, int instance);
// Of the source's current buffer, and so of all sources that play it.
void ZVOpenAL_SetBufferLoopPoint(int source, int parameter, double seconds);

// Buffers do not copy their samples: the caller keeps them alive, or hands over what does.
int alGenBuffer();
void alDeleteBuffer(int buffer);  // sources that use it let go of it
bool alIsBuffer(int buffer);
void alBufferData(int buffer, int format, ByteView samples, int frequency);
int alGetBufferi(int buffer, int parameter);
void ZVOpenAL_SetBufferOwnsData(int buffer, std::shared_ptr<const void> owner);
void ZVOpenAL_SetBufferName(int buffer, std::string_view name);

// These give 0 for data that cannot be played.
int ZVOpenAL_CreateBufferFromPCM(ByteView samples, int channels, int bits, int rate);
int ZVOpenAL_LoadWavFromMemory(ByteView image);

void alListenerf(int parameter, float value);
void alListener3f(int parameter, float x, float y, float z);
void alListenerfv(int parameter, std::span<const float> values);

// Reads and clears the error, and prints it unless there was none.
int Audio_ReportALError(const char* label = nullptr);

inline bool IsPlayingOrPaused(int source) {
    const int state = alGetSourcei(source, AL_SOURCE_STATE);
    return state == AL_PLAYING || state == AL_PAUSED;
}

}  // namespace skl::al
