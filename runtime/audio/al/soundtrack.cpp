#include "runtime/audio/al/soundtrack.h"

#include <algorithm>
#include <cstdlib>

namespace skl::al {

void Soundtrack::queue(int64_t first, std::span<const float> samples) {
    // Containers round their time stamps, so only a longer gap is a real one.
    constexpr int64_t kShortestGap = 1024;
    if (samples_.empty()) first_ = first;
    if (first - first_ - frames() >= kShortestGap) samples_.resize((first - first_) * kChannels);
    samples_.insert(samples_.end(), samples.begin(), samples.end());
}

void Soundtrack::play_at(int64_t frame, int64_t tolerance) {
    if (!playing_ || std::abs(next_ - frame) > tolerance) next_ = frame;
    playing_ = true;

    // Here and not in the mixer, which frees no memory.
    const int64_t spent = std::clamp<int64_t>(std::min(next_, frame) - first_, 0, frames());
    samples_.erase(samples_.begin(), samples_.begin() + spent * kChannels);
    first_ += spent;
}

void Soundtrack::add_to(std::span<float> block, int channels) {
    if (!playing_) return;
    for (size_t out = 0; out < block.size(); out += channels) {
        const int64_t frame = next_++ - first_;
        if (frame < 0 || frame >= frames()) continue;
        const float left = samples_[frame * kChannels] * gain;
        const float right = samples_[frame * kChannels + 1] * gain;
        if (channels == 1) {
            block[out] += (left + right) / 2;
        } else {
            block[out] += left;
            block[out + 1] += right;
        }
    }
}

}  // namespace skl::al
