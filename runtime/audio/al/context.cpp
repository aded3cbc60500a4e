// The context: its life, its output device, its errors and its listener.
#include "runtime/audio/al/context.h"

#include <utility>

#include "runtime/audio/al/mixer.h"
#include "runtime/core/reports/console.h"

namespace skl::al {
namespace {

// Not a smart pointer: a process that exits while its device runs must not free what the device reads.
ALCcontext_struct* g_context = nullptr;
thread_local int t_last_error = AL_NO_ERROR;

}  // namespace

ALsource* ALCcontext_struct::find_source(int id) {
    return id >= 1 && id <= std::ssize(sources) && !sources[id - 1].deleted ? &sources[id - 1] : nullptr;
}

ALbuffer* ALCcontext_struct::find_buffer(int id) {
    const auto found = buffers.find(id);
    return found == buffers.end() ? nullptr : &found->second;
}

ALCcontext_struct* ZVOpenAL_GetContext() { return g_context; }

std::unique_lock<std::recursive_mutex> ZVOpenAL_Lock() {
    using Lock = std::unique_lock<std::recursive_mutex>;
    return g_context ? Lock(g_context->lock) : Lock();
}

Locked<ALCcontext_struct> lock_context() { return {ZVOpenAL_Lock(), g_context}; }
Locked<ALsource> lock_source(int id) {
    return {ZVOpenAL_Lock(), g_context ? g_context->find_source(id) : nullptr};
}
Locked<ALbuffer> lock_buffer(int id) {
    return {ZVOpenAL_Lock(), g_context ? g_context->find_buffer(id) : nullptr};
}

std::unique_ptr<SoundOutput> ZVOpenAL_OpenOutputDevice() {
    if (auto output = Sound_OpenSystemOutput()) return output;
    g_ReleaseConsole.Output("Could not initialize audio output device.  Falling back to use dummy output.\n");
    return Sound_OpenNullOutput();
}

bool ZVOpenAL_Init(std::unique_ptr<SoundOutput> output) {
    if (g_context || !output) return false;
    g_context = new ALCcontext_struct(output->format());
    g_context->device.output = std::move(output);
    g_context->device.output->start(
        [context = g_context](std::span<uint8_t> block) { ZVOpenAL_Render(*context, block); });
    return true;
}

void ZVOpenAL_DestroyContext() {
    if (g_context) g_context->device.output.reset();
    delete std::exchange(g_context, nullptr);
    t_last_error = AL_NO_ERROR;
}

SoundFormat ZVOpenAL_GetOutputFormat() { return g_context ? g_context->device.format : SoundFormat{}; }

void ZVOpenAL_SetFrameTime(int64_t microseconds) {
    const auto context = lock_context();
    if (!context) return;
    context->frame_time = microseconds;
    if (!context->last_mix_time) context->last_mix_time = microseconds;
}

void set_error(int code) {
    if (g_context) t_last_error = code;
}

int alGetError() { return std::exchange(t_last_error, AL_NO_ERROR); }

int Audio_ReportALError(const char* label) {
    const int error = alGetError();
    if (error && label) g_ReleaseConsole.Output("OpenAL error: %d (%s)\n", error, label);
    if (error && !label) g_ReleaseConsole.Output("OpenAL error: %d\n", error);
    return error;
}

void alDistanceModel(int model) {
    if (model != AL_NONE && (model < AL_INVERSE_DISTANCE || model > AL_EXPONENT_DISTANCE_FADE))
        return set_error(AL_INVALID_VALUE);
    if (const auto context = lock_context()) context->distance_model = model;
}

void alListenerf(int parameter, float value) { alListenerfv(parameter, {&value, 1}); }

void alListener3f(int parameter, float x, float y, float z) {
    const float values[] = {x, y, z};
    alListenerfv(parameter, values);
}

void alListenerfv(int parameter, std::span<const float> values) {
    const auto context = lock_context();
    if (!context) return;
    Listener& listener = context->listener;
    const auto vector_at = [&](size_t first) {
        return Vector3{values[first], values[first + 1], values[first + 2]};
    };
    if (parameter == AL_GAIN && values.size() == 1) {
        if (!(values[0] >= 0)) return set_error(AL_INVALID_VALUE);
        listener.gain = values[0];
    } else if (parameter == AL_POSITION && values.size() == 3) {
        listener.position = vector_at(0);
    } else if (parameter == AL_VELOCITY && values.size() == 3) {
        listener.velocity = vector_at(0);
    } else if (parameter == AL_ORIENTATION && values.size() == 6) {
        listener.at = vector_at(0);
        listener.up = vector_at(3);
    } else {
        set_error(AL_INVALID_ENUM);
    }
}

}  // namespace skl::al
