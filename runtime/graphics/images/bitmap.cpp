#include "runtime/graphics/images/bitmap.h"

#include <algorithm>
#include <initializer_list>

namespace skl {
namespace {

constexpr uint8_t kOpaque = 255;
constexpr uint8_t kSmoothingStep = 32;

// Channel by channel, rounded down.
uint32_t average(std::initializer_list<uint32_t> pixels) {
    uint32_t result = 0;
    for (int channel = 0; channel < 4; ++channel) {
        uint32_t sum = 0;
        for (const uint32_t pixel : pixels) sum += Pixel_Channel(pixel, channel);
        result |= sum / pixels.size() << 8 * channel;
    }
    return result;
}

uint32_t average_block(const TBitmap& image, int x, int y) {
    return average({image.at(x, y), image.at(x + 1, y), image.at(x, y + 1), image.at(x + 1, y + 1)});
}

}  // namespace

void TBitmap::Paste(const TBitmap& source, int x, int y) {
    const int first_column = std::max(x, 0);
    const int columns = std::min(x + source.width, width) - first_column;
    if (columns <= 0) return;
    for (int row = std::max(y, 0); row < std::min(y + source.height, height); ++row) {
        const size_t start = static_cast<size_t>(row - y) * source.width + (first_column - x);
        std::copy_n(&source.pixels[start], columns, &at(first_column, row));
    }
}

std::optional<RectF> TBitmap::SolidBounds(uint8_t tolerance, int first, int count) const {
    const int columns = std::min(count, width - first);
    int left = columns, top = height, right = -1, bottom = -1;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < columns; ++x) {
            if (Pixel_Alpha(at(first + x, y)) <= tolerance) continue;
            left = std::min(left, x);
            right = std::max(right, x);
            top = std::min(top, y);
            bottom = y;
        }
    }
    if (right < 0) return std::nullopt;
    return RectF{1.0f * left, 1.0f * top, 1.0f * right, 1.0f * bottom};
}

CBitmap32::CBitmap32(int columns, int rows, int colour)
    : TBitmap(std::max(columns, 1), std::max(rows, 1),
              Pixel_Make(Colour_GetBlue(colour), Colour_GetGreen(colour), Colour_GetRed(colour), kOpaque)) {}

CBitmap32::CBitmap32(TBitmap source, bool remove_background, bool smooth, bool keep_alpha)
    : TBitmap(std::move(source)) {
    if (!keep_alpha) {
        for (uint32_t& pixel : pixels) pixel |= kAlphaMask;
    }
    if (!remove_background || empty()) return;
    RemoveBackground();
    Bleed();
    if (smooth) Smooth();
}

CBitmap32::CBitmap32(const TBitmap& source, int x, int y, int columns, int rows) {
    if (!source.contains(x, y) || columns <= 0 || rows <= 0) return;
    if (columns > source.width - x || rows > source.height - y) return;
    TBitmap::operator=(TBitmap(columns, rows));
    Paste(source, -x, -y);
}

void CBitmap32::RemoveBackground() {
    const uint32_t background = at(0, height - 1) & kColourMask;
    for (uint32_t& pixel : pixels) {
        if ((pixel & kColourMask) == background) pixel = background;
    }
}

// Filtering mixes in the colour of transparent pixels, so they take that of a solid neighbour.
void CBitmap32::Bleed() {
    constexpr std::pair<int, int> kNeighbours[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    ForEachTransparent([&](int x, int y) {
        for (const auto& [dx, dy] : kNeighbours) {
            if (!contains(x + dx, y + dy) || Pixel_Alpha(at(x + dx, y + dy)) == 0) continue;
            at(x, y) = at(x + dx, y + dy) & kColourMask;
            return;
        }
    });
}

void CBitmap32::Smooth() {
    ForEachTransparent([&](int x, int y) {
        ForEachAround(x, y, [](uint32_t& pixel) {
            const uint8_t alpha = Pixel_Alpha(pixel);
            if (alpha >= kSmoothingStep) pixel = Pixel_WithAlpha(pixel, alpha - kSmoothingStep);
        });
    });
}

RectF CBitmap32::GetAlphaBounds() const {
    return empty() ? RectF{} : SolidBounds().value_or(RectF{width - 1.0f, height - 1.0f, 0, 0});
}

void CBitmap32::SetAlphaFromBitmap(const TBitmap& other) {
    for (int y = 0; y < std::min(height, other.height); ++y) {
        for (int x = 0; x < std::min(width, other.width); ++x) {
            const uint32_t colour = other.at(x, y);
            const int brightness =
                (Colour_GetRed(colour) + Colour_GetGreen(colour) + Colour_GetBlue(colour)) / 3;
            at(x, y) = Pixel_WithAlpha(at(x, y), std::min<int>(Pixel_Alpha(at(x, y)), brightness));
        }
    }
}

void CBitmap32::Resize(int columns, int rows) {
    if (empty() || (columns == width && rows == height)) return;
    TBitmap resized(columns, rows);
    for (int y = 0; y < rows; ++y) {
        for (int x = 0; x < columns; ++x)
            resized.at(x, y) = at(int64_t{x} * width / columns, int64_t{y} * height / rows);
    }
    TBitmap::operator=(std::move(resized));
}

TBitmap Image_Downsample2x2(const TBitmap& source, int width, int height) {
    constexpr int kFractionBits = 16;
    const int64_t step_x = (int64_t{source.width} << kFractionBits) / width;
    const int64_t step_y = (int64_t{source.height} << kFractionBits) / height;
    TBitmap result(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            result.at(x, y) = average_block(source, x * step_x >> kFractionBits, y * step_y >> kFractionBits);
        }
    }
    return result;
}

TBitmap Image_NextMipLevel(const TBitmap& level) {
    TBitmap next(std::max(level.width / 2, 1), std::max(level.height / 2, 1));
    if (level.width == 1 || level.height == 1) {
        for (size_t i = 0; i < next.pixels.size(); ++i) {
            next.pixels[i] = average({level.pixels[2 * i], level.pixels[2 * i + 1]});
        }
        return next;
    }
    for (int y = 0; y < next.height; ++y) {
        for (int x = 0; x < next.width; ++x) next.at(x, y) = average_block(level, 2 * x, 2 * y);
    }
    return next;
}

}  // namespace skl
