// Buffers, and making them from PCM samples and WAV images.
#include <algorithm>

#include "runtime/audio/al/context.h"

namespace skl::al {
namespace {

struct FormatRow {
    int format;
    int channels;
    int bytes_per_sample;
};

constexpr FormatRow kFormats[] = {
    {AL_FORMAT_MONO8, 1, 1},           {AL_FORMAT_MONO16, 1, 2},
    {AL_FORMAT_STEREO8, 2, 1},         {AL_FORMAT_STEREO16, 2, 2},
    {AL_FORMAT_MONO_FLOAT32, 1, 4},    {AL_FORMAT_STEREO_FLOAT32, 2, 4},
    {AL_FORMAT_MONO_DOUBLE_EXT, 1, 8}, {AL_FORMAT_STEREO_DOUBLE_EXT, 2, 8},
};

void let_go_of(ALsource& source, const ALbuffer* buffer) {
    if (source.at.buffer == buffer) {
        source.at = {source.queued_after(buffer)};
        if (!source.at.buffer && source.has_started()) source.state = AL_STOPPED;
    }
    source.processed -= std::count(source.queue.begin(), source.queue.begin() + source.processed, buffer);
    std::erase(source.queue, buffer);
}

struct WavFormat {
    int channels;
    int rate;
    int bits;
};

std::optional<WavFormat> read_wav_format(ByteReader body) {
    constexpr uint16_t kPcm = 1;
    constexpr size_t kByteRateAndFrameSize = 6;
    if (body.u16() != kPcm) return std::nullopt;
    WavFormat format{body.u16(), body.i32(), 0};
    body.skip(kByteRateAndFrameSize);
    format.bits = body.u16();
    return format;
}

}  // namespace

int FormatOf(int channels, int bytes_per_sample) {
    for (const FormatRow& row : kFormats)
        if (row.channels == channels && row.bytes_per_sample == bytes_per_sample) return row.format;
    return 0;
}

int alGenBuffer() {
    const auto context = lock_context();
    if (!context) return 0;
    const int id = context->next_buffer_id++;
    return context->buffers[id].id = id;
}

void alDeleteBuffer(int id) {
    const auto buffer = lock_buffer(id);
    if (!buffer) return;
    for (ALsource& source : ZVOpenAL_GetContext()->sources) let_go_of(source, &*buffer);
    ZVOpenAL_GetContext()->buffers.erase(id);
}

bool alIsBuffer(int id) { return static_cast<bool>(lock_buffer(id)); }

void alBufferData(int id, int format, ByteView samples, int frequency) {
    const auto buffer = lock_buffer(id);
    if (!buffer || samples.empty() || samples.size() > INT32_MAX || frequency <= 0)
        return set_error(AL_INVALID_VALUE);
    const auto* row = std::find_if(std::begin(kFormats), std::end(kFormats),
                                   [=](const FormatRow& known) { return known.format == format; });
    if (row == std::end(kFormats)) return set_error(AL_INVALID_ENUM);
    const size_t frame_size = row->channels * row->bytes_per_sample;
    if (samples.size() % frame_size != 0) return set_error(AL_INVALID_VALUE);

    buffer->samples = samples;
    buffer->channels = row->channels;
    buffer->bytes_per_sample = row->bytes_per_sample;
    buffer->frequency = frequency;
    buffer->frames = samples.size() / frame_size;
    buffer->loop_start = 0;
    buffer->loop_end = buffer->frames;
}

int alGetBufferi(int id, int parameter) {
    const auto buffer = lock_buffer(id);
    if (buffer) {
        switch (parameter) {
            case AL_FREQUENCY: return buffer->frequency;
            case AL_BITS: return buffer->bytes_per_sample * 8;
            case AL_CHANNELS: return buffer->channels;
            case AL_SIZE: return static_cast<int>(buffer->samples.size());
        }
    }
    set_error(buffer ? AL_INVALID_ENUM : AL_INVALID_NAME);
    return 0;
}

void ZVOpenAL_SetBufferOwnsData(int id, std::shared_ptr<const void> owner) {
    if (const auto buffer = lock_buffer(id)) buffer->owner = std::move(owner);
}

void ZVOpenAL_SetBufferName(int id, std::string_view name) {
    if (const auto buffer = lock_buffer(id)) buffer->name = name;
}

int ZVOpenAL_CreateBufferFromPCM(ByteView samples, int channels, int bits, int rate) {
    if (bits != 8 && bits != 16) return 0;
    alGetError();
    const int buffer = alGenBuffer();
    alBufferData(buffer, FormatOf(channels, bits / 8), samples, rate);
    if (alGetError() == AL_NO_ERROR) return buffer;
    alDeleteBuffer(buffer);
    return 0;
}

int ZVOpenAL_LoadWavFromMemory(ByteView image) try {
    ByteReader reader(image);
    const auto next_tag = [&] { return as_text(reader.bytes(4)); };
    if (next_tag() != "RIFF") return 0;
    reader.skip(sizeof(uint32_t));
    if (next_tag() != "WAVE") return 0;

    std::optional<WavFormat> format;
    for (;;) {
        const std::string_view tag = next_tag();
        const ByteView body = reader.bytes(reader.u32());
        if (tag == "data")
            return format ? ZVOpenAL_CreateBufferFromPCM(body, format->channels, format->bits, format->rate)
                          : 0;
        if (tag == "fmt ") {
            format = read_wav_format(ByteReader(body));
            if (!format) return 0;
        }
        reader.align(2);
    }
} catch (const ReadError&) {
    return 0;
}

}  // namespace skl::al
