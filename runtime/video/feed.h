// Decodes a little ahead of a video's clock, on a thread of its own. The decoder is that thread's for as long
// as the feed exists.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "runtime/base/bytes.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/platform/video_decoder.h"

namespace skl {

class VideoFeed {
public:
    struct Sound {
        int64_t start;
        std::vector<float> samples;
    };
    enum class Progress { Preparing, Running, Ended, Failed };
    struct Delivery {
        Progress progress = Progress::Preparing;
        std::optional<Bytes> picture{};  // the latest that is due
        std::vector<Sound> sound{};      // what is due soon
    };

    // Pictures get this size, which is at least the file's. What ends before `start` is left out.
    VideoFeed(VideoDecoder& decoder, ImageSize size, int64_t start);

    // Nothing is delivered before the first picture and the first sound are there.
    Delivery take(int64_t now);

private:
    struct Picture {
        int64_t start;
        Bytes pixels;
    };

    bool wants_picture() const;
    bool wants_sound() const;
    void run(const std::stop_token& stop);
    // These two let go of the lock while they decode.
    void decode_picture(std::unique_lock<std::mutex>& lock, const std::stop_token& stop);
    void decode_sound(std::unique_lock<std::mutex>& lock);

    VideoDecoder& decoder_;
    const ImageSize size_;

    std::mutex mutex_;
    std::condition_variable_any wake_;
    int64_t now_;
    std::deque<Picture> pictures_;
    std::deque<Sound> sound_;
    int64_t pictures_end_ = 0, sound_end_ = 0;
    bool more_pictures_ = true, more_sound_ = true;
    bool prepared_ = false, failed_ = false;

    std::jthread thread_;  // last, so that it stops first
};

}  // namespace skl
