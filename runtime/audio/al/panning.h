// The speakers of an output, and how a direction and a stereo pair are shared out among them.
#pragma once

#include <array>
#include <vector>

namespace skl::al {

enum Speaker {
    FRONT_LEFT,
    FRONT_RIGHT,
    FRONT_CENTER,
    LFE,
    BACK_LEFT,
    BACK_RIGHT,
    BACK_CENTER,
    SIDE_LEFT,
    SIDE_RIGHT,
    kSpeakerCount,
};

using SpeakerGains = std::array<float, kSpeakerCount>;

class Panning {
public:
    // A channel count without a layout pans like mono.
    explicit Panning(int channels);

    Speaker speaker_of(int channel) const { return channel_order_[channel]; }

    // By speaker, for a direction in the horizontal plane.
    const SpeakerGains& gains_towards(float ahead, float right) const;

    // How much of a source's channel an output channel gets before the gains apply.
    float coefficient(int source_channels, int source_channel, int output_channel) const;

private:
    std::vector<Speaker> channel_order_;
    std::vector<SpeakerGains> table_;
};

}  // namespace skl::al
