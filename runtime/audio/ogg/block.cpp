#include "runtime/audio/ogg/block.h"

#include <algorithm>
#include <optional>

#include "runtime/base/numeric.h"

namespace skl {
namespace {

struct LoopFrames {
    int64_t start, end;
};

LoopFrames frames_of(const SoundLoop& loop, const OggDecoder& decoder) {
    const auto frame_at = [&](double seconds) {
        return std::min(to_int<int64_t>(seconds * decoder.rate()), decoder.total());
    };
    const int64_t end = frame_at(loop.end) > 0 ? frame_at(loop.end) : decoder.total();
    return {std::max<int64_t>(std::min(frame_at(loop.start), end - 1), 0), end};
}

}  // namespace

int64_t OggBlock::position_at(int frame) const {
    int64_t position = 0;
    for (const Mark& mark : marks)
        if (mark.frame <= frame) position = mark.position + frame - mark.frame;
    return position;
}

std::vector<OggBlock::Mark> OggBlock::marks_of(int from, int count, int offset) const {
    std::vector<Mark> found{{offset, position_at(from)}};
    for (const Mark& mark : marks)
        if (mark.frame > from && mark.frame <= from + count)
            found.push_back({mark.frame - from + offset, mark.position});
    return found;
}

OggBlock Ogg_ReadBlock(OggDecoder& decoder, const SoundLoop& loop, bool& in_loop, std::span<int16_t> samples,
                       StreamErrors& errors) {
    const auto [loop_start, loop_end] = frames_of(loop, decoder);
    const int channels = decoder.channels();
    const int capacity = static_cast<int>(samples.size()) / channels;
    const auto from_frame = [&](int frame) { return samples.subspan(frame * channels); };

    OggBlock block{{{0, decoder.Tell()}}};
    std::optional<int> pass_start;  // since then the block has been inside the loop
    while (block.frames < capacity) {
        const int64_t position = decoder.Tell();
        int64_t frames = capacity - block.frames;
        in_loop = loop.enabled && (in_loop || position < loop_end);
        const bool before_end = in_loop && position < loop_end;
        if (before_end) frames = std::min(frames, loop_end - position);
        const int count = decoder.Read(writable_bytes(from_frame(block.frames).first(frames * channels)));
        if (count < 0) {
            errors.ReportCall("ov_read", count);
            return {};
        }
        block.frames += count / decoder.FrameSize();
        const bool loops = in_loop && (count == 0 || (before_end && decoder.Tell() >= loop_end));
        if (!loops && count > 0) continue;
        // A file that is shorter than it claims may have nothing at all inside its loop.
        const int pass = block.frames - pass_start.value_or(0);
        if (!loops || (pass_start && pass == 0)) break;

        // The rest repeats a whole pass: a seek costs as much as decoding thousands of frames, and a loop may
        // have only one.
        int64_t next = loop_start;
        while (pass_start && block.frames < capacity) {
            const int repeated = std::min(pass, capacity - block.frames);
            std::ranges::copy(from_frame(block.frames - pass).first(repeated * channels),
                              from_frame(block.frames).begin());
            block.marks.push_back({block.frames, loop_start});
            block.frames += repeated;
            next = loop_start + repeated % pass;
        }
        if (const int code = decoder.Seek(next)) {
            errors.ReportCall("ov_pcm_seek", code);
            break;
        }
        pass_start = block.frames;
        block.marks.push_back({block.frames, decoder.Tell()});
    }
    return block;
}

}  // namespace skl
