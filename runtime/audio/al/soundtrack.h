// The sound of a video. The mixer adds it behind the buses, so nothing that scripts do to their sounds
// touches it. Its frames are stereo at the output's rate, and numbered from the start of the video.
#pragma once

#include <cstdint>
#include <deque>
#include <span>

namespace skl::al {

// Guarded by the context's lock.
class Soundtrack {
public:
    static constexpr int kChannels = 2;

    // Frames that follow those queued already, from the number `first` on.
    void queue(int64_t first, std::span<const float> samples);
    // The video has reached this frame. The mixer runs by its device's clock and in blocks, so it is only
    // corrected when it is more than the tolerance away.
    void play_at(int64_t frame, int64_t tolerance);
    void pause() { playing_ = false; }

    // For the mixer. Frames that have not arrived are silent.
    void add_to(std::span<float> block, int channels);

    float gain = 1;

private:
    int64_t frames() const { return std::ssize(samples_) / kChannels; }

    std::deque<float> samples_;
    int64_t first_ = 0;
    int64_t next_ = 0;
    bool playing_ = false;
};

}  // namespace skl::al
