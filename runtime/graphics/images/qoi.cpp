// The runtime's own QOI-style images, plain ("fioq") or wrapped in a bzip2 stream ("2zoq"). They share the
// ideas of the published format, but neither its header nor its tags.
#include <bzlib.h>

#include <algorithm>
#include <array>

#include "runtime/graphics/images/codecs.h"

namespace skl {
namespace {

constexpr std::string_view kPlainMagic = "fioq";
constexpr size_t kHeaderSize = 12;
constexpr size_t kUnpackedSizeOffset = 8;
constexpr size_t kLongestChunk = 5;

// A chunk's kind is told by the range that its first byte lies in.
enum FirstTag : uint8_t {
    kShortRun = 0x40,          // 010nnnnn; below it 00iiiiii, a pixel from the index
    kLongRun = 0x60,           // 011nnnnn nnnnnnnn
    kSmallDifference = 0x80,   // 10rrggbb
    kMediumDifference = 0xC0,  // 110rrrrr ggggbbbb
    kLargeDifference = 0xE0,   // 1110rrrr rgggggbb bbbaaaaa
    kColour = 0xF0,            // 1111RGBA, and a byte for each bit that is set
};
constexpr size_t kLeastLongRun = 33;

class ChunkDecoder {
public:
    explicit ChunkDecoder(ByteView stream) : stream_(stream) {}

    uint32_t pixel() const { return std::bit_cast<uint32_t>(pixel_); }

    // How many times the pixel is now repeated; 0 at the end of the stream.
    size_t next() {
        const uint8_t tag = byte();
        size_t count = 1;
        if (tag < kShortRun) {
            pixel_ = index_[tag];
        } else if (tag < kLongRun) {
            count = tag - kShortRun + 1;
        } else if (tag < kSmallDifference) {
            count = ((tag - kLongRun) << 8 | byte()) + kLeastLongRun;
        } else {
            change_pixel(tag);
            index_[(pixel_[0] ^ pixel_[1] ^ pixel_[2] ^ pixel_[3]) % index_.size()] = pixel_;
        }
        return position_ <= stream_.size() ? count : 0;
    }

private:
    using Channels = std::array<uint8_t, 4>;

    uint8_t byte() { return position_++ < stream_.size() ? stream_[position_ - 1] : 0; }

    void change_pixel(uint8_t tag) {
        if (tag < kMediumDifference) {
            add(tag, {2, 2, 2, 0});
        } else if (tag < kLargeDifference) {
            add(tag << 8 | byte(), {5, 4, 4, 0});
        } else if (tag < kColour) {
            const uint32_t high = tag << 8 | byte();
            add(high << 8 | byte(), {5, 5, 5, 5});
        } else {
            for (size_t channel = 0; channel < pixel_.size(); ++channel) {
                if (tag & (0b1000 >> channel)) pixel_[channel] = byte();
            }
        }
    }

    // Adds two's-complement fields of these widths, the last of which lies in the lowest bits.
    void add(uint32_t fields, Channels widths) {
        for (int channel = 3; channel >= 0; --channel) {
            if (widths[channel] == 0) continue;
            const int unused = 32 - widths[channel];
            pixel_[channel] += static_cast<int32_t>(fields << unused) >> unused;
            fields >>= widths[channel];
        }
    }

    ByteView stream_;
    size_t position_ = 0;
    Channels pixel_ = {0, 0, 0, 255};
    std::array<Channels, 64> index_{};
};

// The pixels that a short stream leaves out stay transparent.
TBitmap decode_chunks(ByteView stream, ImageSize size) {
    TBitmap image(size.width, size.height);
    ChunkDecoder decoder(stream);
    for (auto out = image.pixels.begin(); out != image.pixels.end();) {
        const size_t count = std::min<size_t>(decoder.next(), image.pixels.end() - out);
        if (count == 0) break;
        out = std::fill_n(out, count, decoder.pixel());
    }
    return image;
}

// Empty after a failure.
Bytes unwrap(ByteView data, ImageSize size) {
    constexpr size_t kSlack = 1024;
    const size_t largest = kSlack + kLongestChunk * size.width * size.height;
    unsigned length = std::min<size_t>(ByteReader(data, kUnpackedSizeOffset).u32(), largest);
    Bytes inner(length);
    const ByteView packed = data.subspan(kHeaderSize);
    const int result = BZ2_bzBuffToBuffDecompress(reinterpret_cast<char*>(inner.data()), &length,
                                                  const_cast<char*>(as_text(packed).data()), packed.size(),
                                                  /*small=*/1, /*verbosity=*/0);
    inner.resize(result == BZ_OK ? length : 0);
    return inner;
}

}  // namespace

std::optional<ImageSize> QOI_GetSize(ByteView data) {
    if (Image_Identify(data) != ImageKind::Qoi || data.size() < kHeaderSize) return std::nullopt;
    ByteReader header(data, kPlainMagic.size());
    return ImageSize{header.u16(), header.u16()};
}

std::optional<TBitmap> QOI_Decode(ByteView data) {
    const std::optional<ImageSize> size = QOI_GetSize(data);
    if (!size || !Image_SizeIsSane(size->width, size->height)) return std::nullopt;

    Bytes inner;
    if (!as_text(data).starts_with(kPlainMagic)) {
        data = inner = unwrap(data, *size);
        if (!as_text(data).starts_with(kPlainMagic) || QOI_GetSize(data) != size) return std::nullopt;
    }
    return decode_chunks(data.subspan(kHeaderSize), *size);
}

}  // namespace skl
