#include "runtime/video/feed.h"

#include <algorithm>
#include <utility>

#include "runtime/platform/process.h"

namespace skl {
namespace {

constexpr size_t kPicturesAhead = 4;
constexpr int64_t kSoundAhead = 500'000;  // microseconds; outlasts a slow frame of the game
constexpr int kPixelBytes = 4;

}  // namespace

VideoFeed::VideoFeed(VideoDecoder& decoder, ImageSize size, int64_t start)
    : decoder_(decoder),
      size_(size),
      now_(start),
      thread_([this](const std::stop_token& stop) { run(stop); }) {}

VideoFeed::Delivery VideoFeed::take(int64_t now) {
    const std::lock_guard lock(mutex_);
    if (failed_) return {Progress::Failed};
    if (!prepared_) return {};

    now_ = now;
    Delivery delivery = {Progress::Running};
    for (; !sound_.empty() && sound_.front().start <= now + kSoundAhead; sound_.pop_front())
        delivery.sound.push_back(std::move(sound_.front()));
    for (; !pictures_.empty() && pictures_.front().start <= now; pictures_.pop_front())
        delivery.picture = std::move(pictures_.front().pixels);
    if (!more_pictures_ && !more_sound_ && now >= std::max(pictures_end_, sound_end_))
        delivery.progress = Progress::Ended;
    wake_.notify_one();
    return delivery;
}

bool VideoFeed::wants_picture() const { return more_pictures_ && pictures_.size() < kPicturesAhead; }
bool VideoFeed::wants_sound() const { return more_sound_ && sound_end_ < now_ + kSoundAhead; }

void VideoFeed::run(const std::stop_token& stop) {
    Process_DescribeThisThread("Video decoder", ThreadPriority::Normal);
    std::unique_lock lock(mutex_);
    while (!stop.stop_requested() && !failed_) {
        // Sound comes first: a gap in it is worse than a late picture.
        if (wants_sound()) {
            decode_sound(lock);
        } else if (wants_picture()) {
            decode_picture(lock, stop);
        } else {
            prepared_ = true;
            wake_.wait(lock, stop, [&] { return wants_sound() || wants_picture(); });
        }
        failed_ = decoder_.failed();
    }
}

void VideoFeed::decode_picture(std::unique_lock<std::mutex>& lock, const std::stop_token& stop) {
    const int64_t now = now_;
    lock.unlock();
    std::optional<TimeSpan> span = decoder_.next_picture();
    while (span && span->start < now && span->end <= now && !stop.stop_requested())
        span = decoder_.next_picture();
    Bytes pixels;
    if (span) {
        pixels.resize(size_t{kPixelBytes} * size_.width * size_.height);
        decoder_.convert_picture(pixels.data(), kPixelBytes * size_.width);
    }
    lock.lock();

    more_pictures_ = span.has_value();
    if (!span) return;
    pictures_end_ = span->end;
    pictures_.push_back({span->start, std::move(pixels)});
}

void VideoFeed::decode_sound(std::unique_lock<std::mutex>& lock) {
    lock.unlock();
    std::vector<float> samples;
    const std::optional<TimeSpan> span = decoder_.next_sound(samples);
    lock.lock();

    more_sound_ = span.has_value();
    if (!span) return;
    sound_end_ = span->end;
    if (span->end > now_) sound_.push_back({span->start, std::move(samples)});
}

}  // namespace skl
