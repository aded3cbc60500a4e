// Encodes the clip that the tests play. It lasts three seconds and shows red, green and blue for one each,
// over a white lower half. A tone sounds during the green second only.
#pragma once

#include <string>

namespace skl::test {

inline constexpr int kClipWidth = 40, kClipHeight = 32;

struct ClipFormat {
    const char* file;  // the extension chooses the container
    const char* picture_encoder;
    const char* sound_encoder;
    int sound_rate;
    int surface_width;
};

void write_clip(const std::string& path, const ClipFormat& format);

}  // namespace skl::test
