// An animated GIF that loops for ever, built frame by frame.
#pragma once

#include <optional>

#include "runtime/graphics/images/bitmap.h"
#include "runtime/graphics/images/colour_quantiser.h"

namespace skl {

class GifAnimation {
public:
    static constexpr int kLongestSide = 0xFFFF;

    GifAnimation(int width, int height, uint32_t background);

    // The frame shows the source from (x, y) on. The delay is in hundredths of a second. A frame that is not
    // quantised uses a fixed palette; one that is too small to be quantised raises.
    bool AddFrame(const TBitmap& source, int x, int y, int delay, bool quantise);

    std::optional<Bytes> Encode() const;

    struct Frame {
        Palette palette;
        Bytes indices;
        int delay;
    };

private:
    int width_, height_;
    uint32_t background_;
    std::vector<Frame> frames_;
};

}  // namespace skl
