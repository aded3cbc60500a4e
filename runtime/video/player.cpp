#include "runtime/video/player.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "runtime/audio/al/context.h"
#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"
#include "runtime/graphics/textures/platform_texture.h"
#include "runtime/platform/clock.h"
#include "runtime/storage/async.h"

namespace skl {
namespace {

static_assert(VideoDecoder::kSoundChannels == al::Soundtrack::kChannels);

constexpr int64_t kMicrosecondsPerSecond = 1'000'000;
// More than a device's block, and too little to notice against the picture.
constexpr int64_t kSoundTolerance = 60'000;
constexpr int kH264BlockSide = 16;

void post_event(const char* type) { Async_PostEvent(DS_Map_CreateWithPairs({{"type", type}}), kAsyncSocial); }

// Nothing while audio is off.
template <typename Action>
void with_soundtrack(Action action) {
    if (const auto context = al::lock_context()) action(context->soundtrack);
}

ImageSize frame_size(const VideoInfo& info) {
    const int multiple = info.is_h264 ? kH264BlockSide : 1;
    return {(info.width + multiple - 1) / multiple * multiple, info.height};
}

}  // namespace

VideoPlayer::~VideoPlayer() { DropFeed(); }

bool VideoPlayer::OpenFile(const std::string& module, const std::string& path) {
    std::string module_error;
    sound_rate_ = al::ZVOpenAL_GetOutputFormat().rate;
    decoder_ = VideoDecoder_Open(module, path, sound_rate_, module_error);
    if (!module_error.empty())
        g_DebugConsole.Output("Unable to load the video decoder: %s\n", module_error.c_str());
    if (!decoder_) return false;

    info_ = decoder_->info();
    if (std::max(info_.width, info_.height) > kLargestTextureSide) return false;
    if (info_.width > 0) size_ = frame_size(info_);
    frame_buffer_.assign(sizeof(uint32_t) * size_.width * size_.height, 0);
    volume_ = 1;
    state_ = State::Opening;
    StartFeed(0);
    return true;
}

int64_t VideoPlayer::GetPosition() const {
    return position_ + (running_since_ ? Timing_GetMicroseconds() - *running_since_ : 0);
}

double VideoPlayer::GetVolume() const { return state_ != State::Finished && info_.has_sound ? volume_ : 1; }

void VideoPlayer::SetVolume(double volume) {
    if (!IsActive() || std::isnan(volume)) return;
    volume_ = std::clamp(volume, 0.0, 1.0);
    with_soundtrack([&](al::Soundtrack& track) { track.gain = static_cast<float>(volume_); });
}

void VideoPlayer::StopClock() {
    position_ = GetPosition();
    running_since_.reset();
    with_soundtrack([](al::Soundtrack& track) { track.pause(); });
}

void VideoPlayer::DropFeed() {
    StopClock();
    feed_.reset();
    with_soundtrack([](al::Soundtrack& track) { track = {}; });
}

void VideoPlayer::StartFeed(int64_t time) {
    position_ = time;
    start_pending_ = true;
    SetVolume(volume_);
    feed_.emplace(*decoder_, size_, time);
}

// After a failure the two streams may be anywhere, so the file is closed.
bool VideoPlayer::Restart(int64_t time) {
    DropFeed();
    if (const int error = decoder_->seek(time)) {
        g_DebugConsole.Output("Error seeking video 0x%x\n", static_cast<unsigned>(error));
        RequestClose();
        return false;
    }
    StartFeed(time);
    return true;
}

void VideoPlayer::RequestClose() {
    if (!IsActive()) return;
    StopClock();
    state_ = State::CloseRequested;
}

void VideoPlayer::Pause() {
    if (!IsActive()) return;
    StopClock();
    state_ = State::Paused;
}

void VideoPlayer::Resume() {
    if (!IsActive()) return;
    if (state_ == State::Paused) state_ = State::Playing;
    start_pending_ = true;
}

void VideoPlayer::SeekTo(double milliseconds) {
    if (!IsActive()) return;
    if (!info_.can_seek) {
        g_DebugConsole.Output("Error seeking video (No capability)\n");
        return;
    }
    const int64_t time = int64_t{1000} * std::max(to_int(milliseconds), 0);
    if (Restart(info_.duration > 0 ? std::min(time, info_.duration) : time)) Resume();
}

void VideoPlayer::PlaySound(const std::vector<VideoFeed::Sound>& sound, int64_t now) {
    const auto frame_at = [&](int64_t time) { return time * sound_rate_ / kMicrosecondsPerSecond; };
    with_soundtrack([&](al::Soundtrack& track) {
        if (running_since_) track.play_at(frame_at(now), frame_at(kSoundTolerance));
        for (const VideoFeed::Sound& piece : sound) track.queue(frame_at(piece.start), piece.samples);
    });
}

void VideoPlayer::Advance() {
    using enum VideoFeed::Progress;
    const int64_t now = GetPosition();
    VideoFeed::Delivery delivery = feed_->take(now);
    if (delivery.progress == Preparing) return;
    if (delivery.progress == Failed) return RequestClose();

    if (std::exchange(start_pending_, false)) post_event("video_start");
    if (state_ == State::Opening) state_ = State::Playing;
    if (state_ == State::Playing && !running_since_) running_since_ = Timing_GetMicroseconds();
    if (delivery.picture) frame_buffer_ = std::move(*delivery.picture);
    PlaySound(delivery.sound, now);

    if (delivery.progress != Ended || state_ == State::Paused) return;
    // A file that ends where it starts has nothing to repeat.
    if (loop && now > 0)
        Restart(0);
    else
        RequestClose();
}

void VideoPlayer::Update() {
    if (IsActive()) Advance();
    if (state_ == State::CloseRequested) {
        DropFeed();
        state_ = State::Closed;
    } else if (state_ == State::Closed) {
        decoder_.reset();
        frame_buffer_ = Bytes();
        position_ = 0;
        state_ = State::Finished;
        post_event("video_end");
    }
}

}  // namespace skl
