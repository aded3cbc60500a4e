// One stream of a media file, with a read position and a decoder of its own. However the file interleaves
// its streams, reading one never piles up another.
#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <memory>

#include "runtime/platform/video_decoder.h"

namespace skl {

// Owns an object that the library frees through the address of its pointer.
template <typename Object, void (*kFree)(Object**)>
struct AvDeleter {
    void operator()(Object* object) const { kFree(&object); }
};
template <typename Object, void (*kFree)(Object**)>
using AvOwned = std::unique_ptr<Object, AvDeleter<Object, kFree>>;
using OwnedFrame = AvOwned<AVFrame, av_frame_free>;

class Track {
public:
    enum class Opened { Yes, NoSuchStream, Failed };

    Opened open(const char* path, AVMediaType type);
    bool is_open() const { return codec_ != nullptr; }

    const AVFormatContext& file() const { return *file_; }
    const AVCodecContext& codec() const { return *codec_; }

    // Gives 0, or the library's error code.
    int seek(int64_t time);
    // Decodes into frame(). Nothing at the end and after a failure.
    std::optional<TimeSpan> next();
    const AVFrame& frame() const { return *frame_; }
    bool failed() const { return failed_; }

private:
    bool open_file(const char* path);
    int feed_decoder();
    int64_t file_start() const;
    int64_t frame_duration() const;

    AvOwned<AVFormatContext, avformat_close_input> file_;
    AvOwned<AVCodecContext, avcodec_free_context> codec_;
    AvOwned<AVPacket, av_packet_free> packet_{av_packet_alloc()};
    OwnedFrame frame_{av_frame_alloc()};
    AVStream* stream_ = nullptr;
    int64_t last_end_ = 0;
    bool failed_ = false;
};

}  // namespace skl
