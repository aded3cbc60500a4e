// One block of output: every playing source into its bus, the buses into the device's format.
#include "runtime/audio/al/mixer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "runtime/audio/effects/mix_bus.h"
#include "runtime/audio/end_of_playback.h"
#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"
#include "runtime/platform/clock.h"

namespace skl::al {
namespace {

constexpr float kInaudibleGain = 0.001f;
constexpr int kMostSourceChannels = 2;

// One channel of interleaved frames.
struct Lane {
    float* first;
    int stride;
};

// Adds with a gain that moves from `start` to `end` over `ramp` frames, of which there is data for `frames`.
void add_lane(Lane from, Lane to, int frames, int ramp, float start, float end) {
    const float step = (end - start) / static_cast<float>(ramp);
    const bool ramped = std::fabs(step) > std::numeric_limits<float>::epsilon();
    const float* in = from.first;
    float* out = to.first;
    if (ramped) {
        for (int i = 0; i < frames; ++i, in += from.stride, out += to.stride)
            *out += (start + step * static_cast<float>(i)) * *in;
    } else if (std::fabs(start) > kInaudibleGain) {
        for (int i = 0; i < frames; ++i, in += from.stride, out += to.stride) *out += start * *in;
    }
}

// A source that was started after the last block was mixed starts as much later in this one, so that sounds
// keep the rhythm of the frames that played them.
int frames_before_start(const ALsource& source, const ALCcontext_struct& context, int frames) {
    if (source.at.frame != 0 || !source.first_block || !context.last_mix_time) return 0;
    const double late = static_cast<double>(source.start_time - *context.last_mix_time);
    const int delay = to_int(late * source.at.buffer->frequency / 1e6);
    return delay > 0 && delay < frames ? delay : 0;
}

void mix_source(ALsource& source, const ALCcontext_struct& context, MixBus& bus, int block_frames) {
    const ALCdevice_struct& device = context.device;
    const ALbuffer& buffer = *source.at.buffer;
    source.frames_skipped = frames_before_start(source, context, block_frames);
    SourceParams params = ZVOpenAL_CalcSourceParams(source, context);
    if (source.is_fading()) params.gains = {};
    if (std::exchange(source.first_block, false)) source.previous = params;

    if (const SampleReader read = FindSampleReader(buffer)) {
        float samples[kMostBlockFrames * kMostSourceChannels];
        const int frames = block_frames - source.frames_skipped;
        const int made =
            read(source, ResampleStep(source, params.doppler_ratio, device.format.rate), samples, frames);
        const int outputs = device.format.channels;
        float* const target = bus.samples() + source.frames_skipped * outputs;
        for (int from = 0; from < buffer.channels; ++from) {
            for (int to = 0; to < outputs; ++to) {
                const float share = device.panning.coefficient(buffer.channels, from, to);
                add_lane({samples + from, buffer.channels}, {target + to, outputs}, made, frames,
                         share * source.previous.gains[to], share * params.gains[to]);
            }
        }
    } else {
        g_ReleaseConsole.Output("no mixing function for %d source channels %d source bytes\n",
                                buffer.channels, buffer.bytes_per_sample);
    }
    source.previous = params;
    source.gain_applied = source.gain;
}

void advance_source(ALsource& source, int output_rate, int block_frames) {
    const uint64_t frames = block_frames - std::exchange(source.frames_skipped, 0);
    ALbuffer* const buffer = source.at.buffer;
    const int finished = MovePosition(
        source, source.at, frames * ResampleStep(source, source.previous.doppler_ratio, output_rate));
    source.next_frame = source.at.frame;
    source.processed = std::min(source.processed + finished, static_cast<int>(source.queue.size()));
    if (source.at.buffer) return;
    source.state = AL_STOPPED;
    source.at = {source.queue.empty() ? buffer : nullptr};
    if (source.instance) EndOfPlaybackManager_ReportEnded(source.instance);
}

void convert(std::span<const float> samples, int bytes_per_sample, uint8_t* out) {
    if (bytes_per_sample == sizeof(float)) {
        std::memcpy(out, samples.data(), samples.size_bytes());
        return;
    }
    for (const float sample : samples) {
        const auto value = to_int<int16_t>(sample * 32768);
        std::memcpy(out, &value, sizeof value);
        out += sizeof value;
    }
}

// Mixing and advancing are one step under the locks, so that no sound is moved on without having been heard.
void render_block(ALCcontext_struct& context, uint8_t* out, int frames) {
    AudioBusManager& buses = AudioBusManager::Get();
    const std::lock_guard bus_lock(buses.lock);
    const std::lock_guard context_lock(context.lock);
    const SoundFormat& format = context.device.format;

    buses.PrepareBuffers(format.channels, frames);
    for (ALsource& source : context.sources) {
        if (!source.is_audible()) continue;
        if (source.listener_mask & context.device.listener_mask)
            mix_source(source, context, source.bus ? *source.bus : buses.main(), frames);
        if (source.state == AL_PLAYING) advance_source(source, format.rate, frames);
    }
    const std::span<float> mix = buses.MixBuses(format.channels, frames);
    context.soundtrack.add_to(mix, format.channels);
    convert(mix, format.bytes_per_sample, out);
    context.last_mix_time = Timing_GetMicroseconds();
}

}  // namespace

void ZVOpenAL_Render(ALCcontext_struct& context, std::span<uint8_t> block) {
    const size_t frame_size = context.device.format.frame_size();
    while (const size_t frames = std::min<size_t>(block.size() / frame_size, kMostBlockFrames)) {
        render_block(context, block.data(), static_cast<int>(frames));
        block = block.subspan(frames * frame_size);
    }
}

}  // namespace skl::al
