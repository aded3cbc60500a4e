// Recognises image data and hands them to their decoder. Also the raw images, which need none.
#include "runtime/graphics/images/codecs.h"

#include <atomic>

#include "runtime/core/threads/jobs.h"

namespace skl {
namespace {

constexpr std::string_view kRawMagic = "RAW ";
constexpr size_t kRawHeaderSize = 16;
constexpr uint32_t kRaw32Bit = 0;
constexpr uint32_t kRaw16Bit = 1;

constexpr std::pair<std::string_view, ImageKind> kMagics[] = {
    {kRawMagic, ImageKind::Raw}, {"\x89PNG", ImageKind::Png}, {"fioq", ImageKind::Qoi},
    {"2zoq", ImageKind::Qoi},    {"GIF8", ImageKind::Gif},    {"\xFF\xD8\xFF", ImageKind::Jpeg},
};

std::atomic<int> g_global_scale = 1;

}  // namespace

ImageKind Image_Identify(ByteView data) {
    for (const auto& [magic, kind] : kMagics) {
        if (as_text(data).starts_with(magic)) return kind;
    }
    return ImageKind::Unknown;
}

std::optional<ImageSize> Image_GetSize(ByteView data) {
    switch (Image_Identify(data)) {
        case ImageKind::Png: return PNG_GetSize(data);
        case ImageKind::Qoi: return QOI_GetSize(data);
        case ImageKind::Gif: return GIF_GetSize(data);
        case ImageKind::Jpeg: return JPEG_GetSize(data);
        default: return std::nullopt;
    }
}

std::optional<TBitmap> Image_Decode(ByteView data, bool scale_down) {
    std::string jpeg_error;
    switch (Image_Identify(data)) {
        case ImageKind::Png: return PNG_Decode(data, scale_down);
        case ImageKind::Qoi: return QOI_Decode(data);
        case ImageKind::Gif: return ReadGIF(data, /*bleed=*/true);
        case ImageKind::Jpeg: return ReadJPEG(data, &jpeg_error);
        default: return std::nullopt;
    }
}

bool Image_DecodeAsync(std::shared_ptr<const Bytes> data, bool scale_down, ImageDecodedCallback callback) {
    const ImageKind kind = Image_Identify(*data);
    if (kind == ImageKind::Unknown || kind == ImageKind::Raw) return false;
    JobManager::SubmitJob([data = std::move(data), scale_down, callback = std::move(callback)] {
        callback(Image_Decode(*data, scale_down));
    });
    return true;
}

void Texture_SetGlobalScale(int scale) { g_global_scale = scale; }
int Texture_GetGlobalScale() { return g_global_scale; }

std::optional<RawImage> RAW_Parse(ByteView data) {
    if (Image_Identify(data) != ImageKind::Raw || data.size() < kRawHeaderSize) return std::nullopt;
    ByteReader reader(data, kRawMagic.size());
    RawImage image;
    image.size = {reader.i32(), reader.i32()};
    image.is_16_bit = reader.u32() == kRaw16Bit;
    if (!Image_SizeIsSane(image.size.width, image.size.height)) return std::nullopt;
    const size_t byte_count = size_t{image.is_16_bit ? 2u : 4u} * image.size.width * image.size.height;
    if (byte_count > reader.remaining()) return std::nullopt;
    image.pixels = reader.bytes(byte_count);
    return image;
}

Bytes RAW_Encode(const TBitmap& image) {
    ByteWriter out;
    out.bytes(as_bytes(kRawMagic));
    out.i32(image.width);
    out.i32(image.height);
    out.u32(kRaw32Bit);
    out.bytes(image.bytes());
    return out.take();
}

}  // namespace skl
