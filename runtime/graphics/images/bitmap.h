// Images on the CPU side. A pixel holds red in its lowest byte and alpha in its highest; rows run from the
// top.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "runtime/base/bytes.h"
#include "runtime/base/colour.h"
#include "runtime/base/rect.h"

namespace skl {

constexpr uint32_t Pixel_Make(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha) {
    return uint32_t{red} | uint32_t{green} << 8 | uint32_t{blue} << 16 | uint32_t{alpha} << 24;
}
constexpr uint8_t Pixel_Channel(uint32_t pixel, int channel) { return (pixel >> (8 * channel)) & 0xFF; }
constexpr uint8_t Pixel_Alpha(uint32_t pixel) { return pixel >> 24; }
constexpr uint32_t Pixel_WithAlpha(uint32_t pixel, uint8_t alpha) {
    return (pixel & kColourMask) | uint32_t{alpha} << 24;
}

// What decoders and read-backs produce.
struct TBitmap {
    TBitmap() = default;
    // Neither side may be negative.
    TBitmap(int columns, int rows, uint32_t fill = 0)
        : width(columns), height(rows), pixels(static_cast<size_t>(columns) * rows, fill) {}

    // There must be four bytes for every pixel.
    TBitmap(int columns, int rows, ByteView rgba) : TBitmap(columns, rows) {
        std::copy_n(rgba.begin(), bytes().size(), reinterpret_cast<uint8_t*>(pixels.data()));
    }

    bool empty() const { return pixels.empty(); }
    bool contains(int x, int y) const { return x >= 0 && x < width && y >= 0 && y < height; }
    uint32_t& at(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }
    uint32_t at(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }
    ByteView bytes() const { return {reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * 4}; }

    // Row by row. A pixel that the visitor makes transparent ahead of the scan is visited too.
    template <typename Visitor>
    void ForEachTransparent(Visitor visit) {
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                if (Pixel_Alpha(at(x, y)) == 0) visit(x, y);
            }
        }
    }

    // The 3 x 3 pixels centred on (x, y), as far as they exist.
    template <typename Visitor>
    void ForEachAround(int x, int y, Visitor visit) {
        for (int row = y - 1; row <= y + 1; ++row) {
            for (int column = x - 1; column <= x + 1; ++column) {
                if (contains(column, row)) visit(at(column, row));
            }
        }
    }

    // Copies the source in with its top-left corner at (x, y), as far as it fits.
    void Paste(const TBitmap& source, int x, int y);

    // The first and last column and row that hold a pixel of alpha above the tolerance, looking only at the
    // columns [first, first + count) and counting from `first`.
    std::optional<RectF> SolidBounds(uint8_t tolerance = 0, int first = 0, int count = INT32_MAX) const;

    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;
};

// A sprite's frame, with the operations that sprites are made and edited by.
class CBitmap32 : public TBitmap {
public:
    CBitmap32() = default;
    explicit CBitmap32(TBitmap source) : TBitmap(std::move(source)) {}
    // Opaque, and at least 1 x 1. The colour's lowest byte lands in the pixels' third.
    CBitmap32(int columns, int rows, int colour);
    // The background is the colour of the bottom-left pixel. Smoothing softens the edges that its removal
    // leaves.
    CBitmap32(TBitmap source, bool remove_background, bool smooth, bool keep_alpha);
    // Empty unless the rectangle lies inside the source.
    CBitmap32(const TBitmap& source, int x, int y, int columns, int rows);

    // (width - 1, height - 1, 0, 0) when every pixel is transparent.
    RectF GetAlphaBounds() const;
    // Limits each pixel's alpha to the brightness of the other bitmap's pixel at the same place.
    void SetAlphaFromBitmap(const TBitmap& other);
    // By nearest neighbour.
    void Resize(int columns, int rows);

private:
    void RemoveBackground();
    void Bleed();
    void Smooth();
};

// A 2 x 2 box filter. Each side of the result must be at most half of the source's, and at least 1.
TBitmap Image_Downsample2x2(const TBitmap& source, int width, int height);

// The next smaller level of a mip chain, which must not have reached 1 x 1.
TBitmap Image_NextMipLevel(const TBitmap& level);

}  // namespace skl
