// Sources: their properties, their state and their queues.
#include <algorithm>

#include "runtime/audio/al/context.h"
#include "runtime/base/numeric.h"

namespace skl::al {
namespace {

constexpr float kLowestPitch = 0.001f;
constexpr float kUnlimited = std::numeric_limits<float>::infinity();

// All of them start at 0.
struct FloatProperty {
    int parameter;
    float ALsource::*field;
    float maximum;
};

constexpr FloatProperty kFloatProperties[] = {
    {AL_GAIN, &ALsource::gain, kUnlimited},
    {AL_PITCH, &ALsource::pitch, kUnlimited},
    {AL_MIN_GAIN, &ALsource::min_gain, 1},
    {AL_MAX_GAIN, &ALsource::max_gain, 1},
    {AL_CONE_INNER_ANGLE, &ALsource::cone_inner_angle, 360},
    {AL_CONE_OUTER_ANGLE, &ALsource::cone_outer_angle, 360},
    {AL_CONE_OUTER_GAIN, &ALsource::cone_outer_gain, 1},
    {AL_REFERENCE_DISTANCE, &ALsource::reference_distance, kUnlimited},
    {AL_ROLLOFF_FACTOR, &ALsource::rolloff_factor, kUnlimited},
    {AL_MAX_DISTANCE, &ALsource::max_distance, kUnlimited},
    {AL_DOPPLER_FACTOR, &ALsource::doppler_factor, 1},
};

const FloatProperty* find_float_property(int parameter) {
    for (const FloatProperty& property : kFloatProperties)
        if (property.parameter == parameter) return &property;
    return nullptr;
}

bool is_offset(int parameter) { return parameter >= AL_SEC_OFFSET && parameter <= AL_BYTE_OFFSET; }

void set_offset(ALsource& source, int parameter, float value) {
    const ALbuffer* buffer = source.at.buffer;
    if (!buffer || parameter == AL_BYTE_OFFSET) return;
    const float frame = parameter == AL_SEC_OFFSET ? value * static_cast<float>(buffer->frequency) : value;
    source.at.frame = std::min(to_int<uint32_t>(frame), buffer->frames);
    source.at.in_loop = false;
}

double get_offset(const ALsource& source, int parameter) {
    if (!source.has_started() || !source.at.buffer || parameter == AL_BYTE_OFFSET) return 0;
    const auto frame = static_cast<double>(source.at.frame);
    return parameter == AL_SEC_OFFSET ? frame / source.at.buffer->frequency : frame;
}

double get_number(const ALsource& source, int parameter) {
    if (parameter == AL_GAIN) return source.gain_applied;
    if (is_offset(parameter)) return get_offset(source, parameter);
    if (const FloatProperty* property = find_float_property(parameter)) return source.*property->field;
    set_error(AL_INVALID_ENUM);
    return 0;
}

void set_flag(bool& flag, int value) {
    if (value != 0 && value != 1) return set_error(AL_INVALID_VALUE);
    flag = value;
}

void attach_buffer(ALsource& source, int buffer) {
    if (source.has_started()) return set_error(AL_INVALID_VALUE);
    source.at = {ZVOpenAL_GetContext()->find_buffer(buffer)};
    if (!source.at.buffer) source.processed = 0;
}

}  // namespace

ALbuffer* ALsource::queued_after(const ALbuffer* buffer) const {
    const auto place = std::find(queue.begin(), queue.end(), buffer);
    return queue.end() - place > 1 ? place[1] : nullptr;
}

int alGenSource() {
    const auto context = lock_context();
    if (!context) return 0;
    int id = static_cast<int>(context->sources.size()) + 1;
    if (context->free_sources.empty()) {
        context->sources.emplace_back();
    } else {
        id = context->free_sources.back();
        context->free_sources.pop_back();
    }
    context->sources[id - 1].deleted = false;
    return context->sources[id - 1].id = id;
}

void alDeleteSource(int id) {
    const auto source = lock_source(id);
    if (!source) return;
    *source = {};
    source->deleted = true;
    ZVOpenAL_GetContext()->free_sources.push_back(id);
}

void alSourcef(int id, int parameter, float value) {
    const auto source = lock_source(id);
    if (!source) return;
    const FloatProperty* property = find_float_property(parameter);
    if (!property && !is_offset(parameter)) return set_error(AL_INVALID_ENUM);
    if (!(value >= 0) || (property && value > property->maximum)) return set_error(AL_INVALID_VALUE);
    if (!property) return set_offset(*source, parameter, value);
    (*source).*property->field = parameter == AL_PITCH ? std::max(value, kLowestPitch) : value;
}

void alSourcei(int id, int parameter, int value) {
    const auto source = lock_source(id);
    if (!source) return;
    switch (parameter) {
        case AL_SOURCE_RELATIVE: set_flag(source->relative, value); break;
        case AL_LOOPING: set_flag(source->looping, value); break;
        case AL_BUFFER: attach_buffer(*source, value); break;
        case AL_DISTANCE_MODEL: source->distance_model = value; break;
        case AL_SOURCE_NON_POSITIONAL: source->non_positional = value != 0; break;
        default: set_error(AL_INVALID_ENUM);
    }
}

void alSource3f(int id, int parameter, float x, float y, float z) {
    const auto source = lock_source(id);
    if (!source) return;
    switch (parameter) {
        case AL_POSITION: source->position = {x, y, z}; break;
        case AL_DIRECTION: source->direction = {x, y, z}; break;
        case AL_VELOCITY: source->velocity = {x, y, z}; break;
        default: set_error(AL_INVALID_ENUM);
    }
}

float alGetSourcef(int id, int parameter) {
    const auto source = lock_source(id);
    if (!source) set_error(AL_INVALID_NAME);
    return source ? static_cast<float>(get_number(*source, parameter)) : 0;
}

int alGetSourcei(int id, int parameter) {
    const auto source = lock_source(id);
    if (!source) {
        set_error(AL_INVALID_NAME);
        return 0;
    }
    switch (parameter) {
        case AL_SOURCE_RELATIVE: return source->relative;
        case AL_LOOPING: return source->looping;
        case AL_BUFFER: return source->at.buffer != nullptr;
        case AL_SOURCE_STATE: return source->state;
        case AL_BUFFERS_QUEUED: return static_cast<int>(source->queue.size());
        case AL_BUFFERS_PROCESSED: return source->processed;
        case AL_SOURCE_TYPE: return AL_UNDETERMINED;
        case AL_DISTANCE_MODEL: return source->distance_model;
        default: return to_int(get_number(*source, parameter));
    }
}

void alSourcePlay(int id) {
    const auto source = lock_source(id);
    if (!source) return;
    if (source->state != AL_PAUSED) source->first_block = true;
    source->state = AL_PLAYING;
    source->listener_mask = ZVOpenAL_GetContext()->next_listener_mask;
    source->start_time = ZVOpenAL_GetContext()->frame_time;
}

void alSourcePause(int id) {
    const auto source = lock_source(id);
    if (!source) return;
    if (!source->has_started()) source->first_block = true;
    source->state = AL_PAUSED;
}

void alSourceStop(int id) {
    const auto source = lock_source(id);
    if (!source) return;
    source->processed = static_cast<int>(source->queue.size());
    source->state = AL_STOPPED;
}

void alSourceQueueBuffer(int id, int buffer_id) {
    const auto source = lock_source(id);
    ALbuffer* buffer = source ? ZVOpenAL_GetContext()->find_buffer(buffer_id) : nullptr;
    if (!buffer) return;
    source->queue.push_back(buffer);
    // Not the head: after an underrun that is a buffer which has been heard already.
    if (!source->at.buffer) source->at = {source->queue[source->processed]};
}

int alSourceUnqueueBuffer(int id) {
    const auto source = lock_source(id);
    if (!source) return 0;
    if (source->processed == 0) {
        set_error(AL_INVALID_VALUE);
        return 0;
    }
    const ALbuffer* buffer = source->queue.front();
    source->queue.erase(source->queue.begin());
    --source->processed;
    if (source->at.buffer == buffer) source->at = {};
    return buffer->id;
}

void ZVOpenAL_SetSourceBus(int id, MixBus* bus) {
    if (const auto source = lock_source(id)) source->bus = bus;
}

void ZVOpenAL_ForgetBus(const MixBus* bus) {
    const auto context = lock_context();
    if (!context) return;
    for (ALsource& source : context->sources)
        if (source.bus == bus) source.bus = nullptr;
}

void ZVOpenAL_SetSourceListenerMask(int id, int mask) {
    if (const auto source = lock_source(id)) source->listener_mask = mask;
}

void ZVOpenAL_SetNextListenerMask(int mask) {
    if (const auto context = lock_context()) context->next_listener_mask = mask;
}

void ZVOpenAL_PlayWithListenerMask(int id, int mask) {
    const auto lock = ZVOpenAL_Lock();
    ZVOpenAL_SetNextListenerMask(mask);
    alSourcePlay(id);
}

bool ZVOpenAL_IsFading(int id) {
    const auto source = lock_source(id);
    return source && source->is_fading();
}

void ZVOpenAL_SetSourceInstance(int id, int instance) {
    if (const auto source = lock_source(id)) source->instance = instance;
}

void ZVOpenAL_SetBufferLoopPoint(int id, int parameter, double seconds) {
    if (parameter != AL_BUFFER_LOOP_START && parameter != AL_BUFFER_LOOP_END)
        return set_error(AL_INVALID_ENUM);
    const auto source = lock_source(id);
    ALbuffer* buffer = source ? source->at.buffer : nullptr;
    if (!buffer || buffer->frames == 0) return;
    const auto frame = to_int<uint32_t>(buffer->frequency * seconds);
    if (parameter == AL_BUFFER_LOOP_START)
        buffer->loop_start = std::min(frame, buffer->loop_end - 1);
    else
        buffer->loop_end =
            frame == 0 ? buffer->frames : std::clamp(frame, buffer->loop_start + 1, buffer->frames);
}

}  // namespace skl::al
