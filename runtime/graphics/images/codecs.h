// Decoding of PNG, GIF, JPEG and the runtime's own QOI-style images, and writing of PNG files. Any data is
// safe to pass. Decoders keep no state, so workers may run them side by side.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "runtime/graphics/images/bitmap.h"

namespace skl {

enum class ImageKind { Unknown, Raw, Png, Qoi, Gif, Jpeg };

struct ImageSize {
    int width = 0;
    int height = 0;

    bool operator==(const ImageSize&) const = default;
};

// A header can claim any size, so decoders refuse what exceeds the largest texture before they allocate.
constexpr bool Image_SizeIsSane(int64_t width, int64_t height) {
    constexpr int64_t kMostPixels = 16384 * 16384;
    return width > 0 && height > 0 && width <= kMostPixels / height;
}

// By the first bytes.
ImageKind Image_Identify(ByteView data);

// These two choose the decoder by the first bytes. They know no Raw images and never raise.
std::optional<ImageSize> Image_GetSize(ByteView data);
std::optional<TBitmap> Image_Decode(ByteView data, bool scale_down);

// Image_Decode on a worker, which also runs the callback. False, without a call, when no decoder fits.
using ImageDecodedCallback = std::function<void(std::optional<TBitmap>)>;
bool Image_DecodeAsync(std::shared_ptr<const Bytes> data, bool scale_down, ImageDecodedCallback callback);

// PNG images that are decoded with `scale_down` shrink by this power of two.
void Texture_SetGlobalScale(int scale);
int Texture_GetGlobalScale();

std::optional<TBitmap> PNG_Decode(ByteView data, bool scale_down = false);
std::optional<ImageSize> PNG_GetSize(ByteView data);
// 8-bit RGBA. Empty after a failure, which is reported on the debug console.
Bytes PNG_Encode(const TBitmap& image);
// Into the save area, creating the directories in the name.
bool write_png_file(const std::string& name, const TBitmap& image);

std::optional<TBitmap> QOI_Decode(ByteView data);
std::optional<ImageSize> QOI_GetSize(ByteView data);

// The first image. Bleeding gives transparent pixels the colour around them, so that filtering shows no
// fringe.
std::optional<TBitmap> ReadGIF(ByteView data, bool bleed);
std::optional<ImageSize> GIF_GetSize(ByteView data);

// Corrupt data raise the library's message as a script error, unless `error` is there to receive it.
std::optional<TBitmap> ReadJPEG(ByteView data, std::string* error = nullptr);
std::optional<ImageSize> JPEG_GetSize(ByteView data);

// Undecoded pixels behind a 16-byte header.
struct RawImage {
    ImageSize size;
    bool is_16_bit = false;
    ByteView pixels;
};
std::optional<RawImage> RAW_Parse(ByteView data);
Bytes RAW_Encode(const TBitmap& image);

}  // namespace skl
