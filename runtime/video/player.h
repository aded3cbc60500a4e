// Plays a video file: keeps its clock, and by that clock hands pictures to a frame buffer and sound to the
// mixer. A player outlives its file, and takes the next one. Main thread only.
#pragma once

#include "runtime/video/feed.h"

namespace skl {

class VideoPlayer {
public:
    // Closing takes two updates.
    enum class State { Opening, Playing, Paused, CloseRequested, Closed, Finished };

    VideoPlayer() = default;
    VideoPlayer(const VideoPlayer&) = delete;
    VideoPlayer& operator=(const VideoPlayer&) = delete;
    ~VideoPlayer();

    // By full path.
    bool OpenFile(const std::string& module, const std::string& path);
    void Update();

    // These do nothing once the file is being closed.
    void RequestClose();
    void Pause();
    void Resume();
    void SeekTo(double milliseconds);
    void SetVolume(double volume);

    State state() const { return state_; }
    ImageSize size() const { return size_; }
    // Times are in microseconds.
    int64_t duration() const { return info_.duration; }
    int64_t GetPosition() const;
    double GetVolume() const;

    // RGBA; empty without a file.
    ByteView frame_buffer() const { return frame_buffer_; }

    bool loop = false;

private:
    bool IsActive() const { return state_ <= State::Paused; }
    void StopClock();
    void DropFeed();
    void StartFeed(int64_t time);
    bool Restart(int64_t time);
    void Advance();
    void PlaySound(const std::vector<VideoFeed::Sound>& sound, int64_t now);

    State state_ = State::Finished;
    VideoInfo info_;
    ImageSize size_{1280, 720};
    Bytes frame_buffer_;
    double volume_ = 1;
    int sound_rate_ = 0;

    int64_t position_ = 0;                  // when the clock was last started or stopped
    std::optional<int64_t> running_since_;  // by the system's clock
    bool start_pending_ = false;            // the event waits for the feed

    std::shared_ptr<VideoDecoder> decoder_;
    std::optional<VideoFeed> feed_;  // uses the decoder
};

}  // namespace skl
