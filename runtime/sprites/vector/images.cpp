#include "runtime/sprites/vector/images.h"

#include <algorithm>
#include <cmath>

#include "runtime/storage/stream.h"

namespace skl {
namespace {

constexpr int kLastPosition = 255;
constexpr int kRadialSide = 64;
constexpr int kRadialRadius = 31;  // also the centre's column and row
constexpr size_t kPixelBytes = 4;

TBitmap linear_ramp(const VectorGradientFill& fill) {
    TBitmap ramp(kLastPosition + 1, 1);
    for (int x = 0; x < ramp.width; ++x) ramp.at(x, 0) = VectorGradient_ColourAt(fill, x);
    return ramp;
}

TBitmap radial_ramp(const VectorGradientFill& fill) {
    TBitmap ramp(kRadialSide, kRadialSide);
    for (int y = 0; y < ramp.height; ++y) {
        for (int x = 0; x < ramp.width; ++x) {
            const float distance = std::hypot(1.0f * x - kRadialRadius, 1.0f * y - kRadialRadius);
            ramp.at(x, y) =
                VectorGradient_ColourAt(fill, static_cast<int>(distance / kRadialRadius * kLastPosition));
        }
    }
    return ramp;
}

std::optional<TBitmap> decode_jpeg(ByteView data) {
    std::string ignored;
    return ReadJPEG(data, &ignored);
}

// Each may be a stream of its own, and the decoder would stop at the end of the first.
Bytes join_jpeg(ByteView tables, ByteView data) {
    constexpr std::string_view kStart = "\xFF\xD8", kEnd = "\xFF\xD9";
    if (as_text(tables).ends_with(kEnd) && as_text(data).starts_with(kStart)) {
        tables = tables.first(tables.size() - kEnd.size());
        data = data.subspan(kStart.size());
    }
    Bytes joined(tables.begin(), tables.end());
    joined.insert(joined.end(), data.begin(), data.end());
    return joined;
}

std::optional<TBitmap> decode_jpeg_with_alpha(const EmbeddedBitmap& bitmap) {
    std::optional<TBitmap> image = decode_jpeg(bitmap.data);
    if (!image) return {};
    CStream compressed(Bytes(bitmap.alpha.begin(), bitmap.alpha.end()));
    const std::optional<CStream> inflated = ZDecompressStream(compressed);
    const ByteView alpha = inflated ? inflated->bytes() : ByteView();
    if (alpha.size() < image->pixels.size()) return {};
    for (size_t i = 0; i < image->pixels.size(); ++i)
        image->pixels[i] = Pixel_WithAlpha(image->pixels[i], alpha[i]);
    return image;
}

// Stored with blue first.
uint32_t stored_pixel(ByteView pixels, size_t index) {
    const uint8_t* bytes = &pixels[index * kPixelBytes];
    return Pixel_Make(bytes[2], bytes[1], bytes[0], bytes[3]);
}

bool holds_rows(const EmbeddedBitmap& bitmap, size_t row_bytes) {
    return Image_SizeIsSane(bitmap.width, bitmap.height) && bitmap.data.size() >= row_bytes * bitmap.height;
}

std::optional<TBitmap> decode_palette(const EmbeddedBitmap& bitmap) {
    const size_t row_bytes = (static_cast<size_t>(bitmap.width) + 3) / 4 * 4;
    if (!holds_rows(bitmap, row_bytes)) return {};
    TBitmap image(bitmap.width, bitmap.height);
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            const size_t index = bitmap.data[y * row_bytes + x];
            if (index >= bitmap.palette.size() / kPixelBytes) return {};
            image.at(x, y) = stored_pixel(bitmap.palette, index);
        }
    }
    return image;
}

std::optional<TBitmap> decode_raw(const EmbeddedBitmap& bitmap) {
    if (!holds_rows(bitmap, bitmap.width * kPixelBytes)) return {};
    TBitmap image(bitmap.width, bitmap.height);
    for (size_t i = 0; i < image.pixels.size(); ++i) image.pixels[i] = stored_pixel(bitmap.data, i);
    return image;
}

std::optional<TBitmap> decode(const EmbeddedBitmap& bitmap) {
    switch (bitmap.format) {
        using enum EmbeddedBitmap::Format;
        case JpegWithSharedTables: return decode_jpeg(join_jpeg(bitmap.jpeg_tables, bitmap.data));
        case Jpeg: return decode_jpeg(bitmap.data);
        case JpegWithAlpha: return decode_jpeg_with_alpha(bitmap);
        case Png: return PNG_Decode(bitmap.data);
        case Gif: return ReadGIF(bitmap.data, /*bleed=*/false);
        case Palette:
        case PaletteWithAlpha: return decode_palette(bitmap);
        case Raw15Bit:
        case Raw24Bit:
        case Raw32Bit: return decode_raw(bitmap);
    }
    return {};
}

}  // namespace

uint32_t VectorGradient_ColourAt(const VectorGradientFill& fill, int position) {
    const auto& stops = fill.stops;
    if (stops.empty()) return 0;
    position = std::clamp(position, 0, kLastPosition);
    if (position < stops.front().ratio) return stops.front().colour;
    const auto to = std::find_if(stops.begin() + 1, stops.end(), [&](const VectorGradientFill::Stop& stop) {
        return stop.ratio >= position;
    });
    if (to == stops.end()) return stops.back().colour;

    const auto from = to - 1;
    const int64_t span = int64_t{to->ratio} - from->ratio;
    const int64_t share = span == 0 ? 0 : (int64_t{position} - from->ratio) * 256 / span;
    const auto mixed = [&](int channel) {
        return (Pixel_Channel(to->colour, channel) * share >> 8) +
               (Pixel_Channel(from->colour, channel) * (256 - share) >> 8);
    };
    return Pixel_Make(mixed(0), mixed(1), mixed(2), mixed(3));
}

OwnedTexture VectorGradient_CreateRamp(const VectorGradientFill& fill) {
    switch (fill.gradient_type) {
        case VectorGradientFill::Type::Linear: return OwnedTexture(linear_ramp(fill));
        case VectorGradientFill::Type::Radial: return OwnedTexture(radial_ramp(fill));
    }
    return {};
}

OwnedTexture VectorBitmap_CreateTexture(const EmbeddedBitmap& bitmap) {
    const std::optional<TBitmap> image = decode(bitmap);
    return image ? OwnedTexture(*image) : OwnedTexture();
}

}  // namespace skl
