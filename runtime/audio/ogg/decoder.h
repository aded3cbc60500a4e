// Decoding Ogg Vorbis, from a file or from memory, to interleaved 16-bit samples.
#pragma once

#include <memory>
#include <string>

#include "runtime/base/bytes.h"

namespace skl {

// Everything needed to open a sound, so that a stream never looks at a sound record from its thread.
struct OggSource {
    std::string name;
    std::string path;  // empty for an image
    ByteView image;
    std::shared_ptr<const void> image_owner;
};

const char* Ogg_ErrorText(int code);

class OggDecoder {
public:
    OggDecoder();
    ~OggDecoder();

    // Gives 0, or an error code for DescribeFailure. Only mono and stereo streams open.
    int Open(OggSource source);
    std::string DescribeFailure(int code) const;
    void Close();
    bool IsOpen() const { return state_ != nullptr; }

    // Of an open stream. Positions count frames.
    int channels() const { return channels_; }
    int rate() const { return rate_; }
    int FrameSize() const { return channels_ * static_cast<int>(sizeof(int16_t)); }
    int64_t total() const { return total_; }
    int64_t Tell() const;

    // An error is final: from then on both give it again.
    // Gives 0 or an error code. A place beyond the end is the end.
    int Seek(int64_t frame);
    // Whole frames: the number of bytes, 0 at the end, or an error code.
    int Read(std::span<uint8_t> out);

private:
    struct State;

    std::unique_ptr<State> state_;
    std::string path_;
    int channels_ = 0;
    int rate_ = 0;
    int64_t total_ = 0;
};

// Decodes a whole image into a new AL buffer that owns its samples. Gives 0 on failure.
int DecompressOgg(const OggSource& source);

}  // namespace skl
