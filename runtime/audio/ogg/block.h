// A stretch of a stream, decoded through its loop, and where in the stream each of its frames lies.
#pragma once

#include "runtime/audio/ogg/streaming.h"

namespace skl {

struct SoundLoop {
    bool enabled = false;
    double start = 0;  // seconds
    double end = 0;    // 0 is the end of the stream
};

struct OggBlock {
    // From this frame of the block on, it continues the stream at this position.
    struct Mark {
        int frame;
        int64_t position;
    };

    int64_t position_at(int frame) const;
    // The marks of a stretch, for a block in which it begins at `offset`.
    std::vector<Mark> marks_of(int from, int count, int offset) const;

    std::vector<Mark> marks;
    int frames = 0;
};

// Fills the samples as far as the stream goes. After an error, which is reported, there are none. `in_loop`
// is kept from block to block: a stream that is set behind its loop ends, but one goes back to the loop's
// start if only the loop's end was moved.
OggBlock Ogg_ReadBlock(OggDecoder& decoder, const SoundLoop& loop, bool& in_loop, std::span<int16_t> samples,
                       StreamErrors& errors);

}  // namespace skl
