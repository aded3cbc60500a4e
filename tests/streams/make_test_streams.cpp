// Writes the test streams into the working directory: rising tones at half level, so that no two stretches of
// one are alike.
#include <cmath>
#include <fstream>
#include <numbers>

#include "tools/pack/vorbis/encode.h"

namespace {

constexpr int kRate = 48000;

bool write_sweep(const char* name, int channels, int frames) {
    std::vector<float> samples;
    for (int frame = 0; frame < frames; ++frame) {
        const double time = static_cast<double>(frame) / kRate;
        for (int channel = 1; channel <= channels; ++channel)
            samples.push_back(0.5f * std::sin(2 * std::numbers::pi * channel * (200 + 150 * time) * time));
    }
    std::ofstream file(name, std::ios::binary);
    return static_cast<bool>(file << skl::as_text(pack::encode_vorbis(samples, channels, kRate, 0.4f))
                                  << std::flush);
}

}  // namespace

int main() {
    const bool written = write_sweep("mono.ogg", 1, kRate / 2) && write_sweep("stereo.ogg", 2, 2 * kRate) &&
                         write_sweep("three_channels.ogg", 3, kRate / 10) && write_sweep("empty.ogg", 1, 0);
    return written ? 0 : 1;
}
