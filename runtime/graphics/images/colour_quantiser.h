// Learns the 256 colours that suit an image best, with a self-organising map of one dimension.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace skl {

using Palette = std::array<uint32_t, 256>;

class ColourQuantiser {
public:
    static constexpr size_t kFewestPixels = 503;

    // Black and white are always among the colours. Alpha is ignored.
    explicit ColourQuantiser(std::span<const uint32_t> pixels);

    // Sorted by green.
    const Palette& palette() const { return palette_; }
    uint8_t index_of(uint32_t pixel) const;

private:
    Palette palette_;
};

}  // namespace skl
