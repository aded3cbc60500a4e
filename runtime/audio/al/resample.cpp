// Reading a source's buffers at any speed, with linear interpolation.
#include <algorithm>
#include <cstring>

#include "runtime/audio/al/mixer.h"
#include "runtime/base/numeric.h"

namespace skl::al {
namespace {

constexpr int kFractionBits = PlayPosition::kFractionBits;
constexpr uint32_t kFractionMask = PlayPosition::kOneFrame - 1;

// Where the source leaves the buffer or goes back to the loop's start. The loop's end may have been moved
// behind a sound that was in the loop, which then goes back from the end of its data.
uint32_t end_ahead(const ALsource& source, const ALbuffer& buffer, uint64_t frame) {
    return source.looping && frame < buffer.loop_end ? buffer.loop_end : buffer.frames;
}

float to_float(uint8_t sample) { return static_cast<float>(sample - 128) * (1.0f / 128); }
float to_float(int16_t sample) { return static_cast<float>(sample) * (1.0f / 32768); }
float to_float(float sample) { return sample; }

template <typename Sample, int Channels>
struct Frames {
    static constexpr size_t kFrameSize = sizeof(Sample) * Channels;

    static const uint8_t* at(const ALbuffer& buffer, uint64_t frame) {
        return buffer.samples.data() + frame * kFrameSize;
    }

    static float load(const uint8_t* frame, int channel) {
        Sample sample;  // samples lie wherever their file puts them, so they may be unaligned
        std::memcpy(&sample, frame + channel * sizeof sample, sizeof sample);
        return to_float(sample);
    }

    static void blend(const uint8_t* current, const uint8_t* next, uint32_t fraction, float* out) {
        const float along = static_cast<float>(static_cast<int>(fraction)) * (1.0f / PlayPosition::kOneFrame);
        out[0] = (1 - along) * load(current, 0) + along * load(next, 0);
        if constexpr (Channels == 2) out[1] = (1 - along) * load(current, 1) + along * load(next, 1);
    }

    static bool fits(const ALbuffer* buffer) {
        return buffer && buffer->channels == Channels && buffer->bytes_per_sample == sizeof(Sample);
    }

    // The frames whose partner is simply their neighbour, up to `last`.
    static int read_run(const PlayPosition& position, uint64_t last, uint32_t step, float* out, int most) {
        const uint8_t* const samples = at(*position.buffer, 0);
        const uint64_t end = last << kFractionBits;
        uint64_t place = position.frame << kFractionBits | position.fraction;
        const int count = static_cast<int>(std::min<uint64_t>((end - place + step - 1) / step, most));
        for (int i = 0; i < count; ++i, place += step, out += Channels) {
            const uint8_t* frame = samples + (place >> kFractionBits) * kFrameSize;
            blend(frame, frame + kFrameSize, place & kFractionMask, out);
        }
        return count;
    }

    // The partner of the last frame before such an end.
    static const uint8_t* after_end(const ALsource& source, const PlayPosition& position) {
        if (position.in_loop) return at(*position.buffer, position.buffer->loop_start);
        const ALbuffer* next = source.queued_after(position.buffer);
        return fits(next) ? at(*next, 0) : at(*position.buffer, position.frame);
    }

    static int read(const ALsource& source, uint32_t step, float* out, int frames) {
        PlayPosition position = source.at;
        if (source.is_fading()) position.frame = source.next_frame;
        MovePosition(source, position, 0);  // an offset may have put it at the very end
        int made = 0;
        while (made < frames && fits(position.buffer)) {
            const ALbuffer& buffer = *position.buffer;
            const uint64_t last = end_ahead(source, buffer, position.frame) - 1;
            float* const target = out + made * Channels;
            int count = 1;
            if (position.frame < last)
                count = read_run(position, last, step, target, frames - made);
            else
                blend(at(buffer, last), after_end(source, position), position.fraction, target);
            MovePosition(source, position, uint64_t{step} * count);
            made += position.buffer ? count : count - 1;  // the frame that ends the data is not heard
        }
        return made;
    }
};

template <int Channels>
SampleReader reader_for(int bytes_per_sample) {
    switch (bytes_per_sample) {
        case sizeof(uint8_t): return Frames<uint8_t, Channels>::read;
        case sizeof(int16_t): return Frames<int16_t, Channels>::read;
        case sizeof(float): return Frames<float, Channels>::read;
        default: return nullptr;
    }
}

}  // namespace

SampleReader FindSampleReader(const ALbuffer& buffer) {
    if (buffer.channels == 1) return reader_for<1>(buffer.bytes_per_sample);
    return buffer.channels == 2 ? reader_for<2>(buffer.bytes_per_sample) : nullptr;
}

uint32_t ResampleStep(const ALsource& source, float doppler_ratio, int output_rate) {
    const float speed = doppler_ratio * source.pitch * static_cast<float>(source.at.buffer->frequency) /
                        static_cast<float>(output_rate);
    return std::max(to_int<uint32_t>(speed * PlayPosition::kOneFrame), 1u);
}

int MovePosition(const ALsource& source, PlayPosition& position, uint64_t distance) {
    uint64_t from = position.frame;
    distance += position.fraction;
    position.frame += distance >> kFractionBits;
    position.fraction = distance & kFractionMask;

    int finished = 0;
    while (const ALbuffer* buffer = position.buffer) {
        const uint32_t end = end_ahead(source, *buffer, from);
        position.in_loop = source.looping && (position.in_loop || from < buffer->loop_end);
        if (position.in_loop && from < end && position.frame >= end) {
            const uint32_t length = buffer->loop_end - buffer->loop_start;
            position.frame = (position.frame - end) % length + buffer->loop_start;
        }
        if (position.frame < buffer->frames) break;
        position.frame -= buffer->frames;
        position.buffer = source.queued_after(buffer);
        from = 0;
        ++finished;
    }
    return finished;
}

}  // namespace skl::al
