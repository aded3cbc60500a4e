// The first image of a GIF file, through giflib.
#include <gif_lib.h>

#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/images/codecs.h"

namespace skl {
namespace {

struct GifCloser {
    void operator()(GifFileType* file) const { DGifCloseFile(file, nullptr); }
};
using GifFile = std::unique_ptr<GifFileType, GifCloser>;

int read_bytes(GifFileType* file, GifByteType* destination, int count) {
    auto& reader = *static_cast<ByteReader*>(file->UserData);
    if (static_cast<size_t>(count) > reader.remaining()) return 0;
    std::copy_n(reader.bytes(count).begin(), count, destination);
    return count;
}

GifFile open(ByteReader& reader) {
    int error = 0;
    return GifFile(DGifOpen(&reader, read_bytes, &error));
}

int transparent_index(const SavedImage& image) {
    int index = NO_TRANSPARENT_COLOR;
    for (const ExtensionBlock& block : std::span(image.ExtensionBlocks, image.ExtensionBlockCount)) {
        if (block.Function == GRAPHICS_EXT_FUNC_CODE && block.ByteCount == 4 && (block.Bytes[0] & 1)) {
            index = block.Bytes[3];
        }
    }
    return index;
}

// An image need not fit the screen that it is on.
bool has_usable_image(const GifFileType& file) {
    if (file.ImageCount < 1) return false;
    const GifImageDesc& first = file.SavedImages[0].ImageDesc;
    return Image_SizeIsSane(first.Width, first.Height);
}

TBitmap to_pixels(const SavedImage& image, const ColorMapObject& colours) {
    const int transparent = transparent_index(image);
    TBitmap result(image.ImageDesc.Width, image.ImageDesc.Height);
    for (size_t i = 0; i < result.pixels.size(); ++i) {
        const int index = image.RasterBits[i];
        if (index >= colours.ColorCount) continue;
        const GifColorType& colour = colours.Colors[index];
        result.pixels[i] = Pixel_Make(colour.Red, colour.Green, colour.Blue, index == transparent ? 0 : 255);
    }
    return result;
}

void bleed_colours(TBitmap& image) {
    image.ForEachTransparent([&](int x, int y) {
        int red = 0, green = 0, blue = 0, count = 0;
        image.ForEachAround(x, y, [&](uint32_t pixel) {
            if (Pixel_Alpha(pixel) == 0) return;
            red += Colour_GetRed(pixel);
            green += Colour_GetGreen(pixel);
            blue += Colour_GetBlue(pixel);
            ++count;
        });
        if (count > 0) image.at(x, y) = Colour_FromRGB(red / count, green / count, blue / count);
    });
}

}  // namespace

std::optional<TBitmap> ReadGIF(ByteView data, bool bleed) {
    ByteReader reader(data);
    const GifFile file = open(reader);
    if (!file) return std::nullopt;
    if (!Image_SizeIsSane(file->SWidth, file->SHeight) || DGifSlurp(file.get()) != GIF_OK ||
        !has_usable_image(*file)) {
        g_DebugConsole.Output("ReadGIF :: a GIF error occured\n");
        return std::nullopt;
    }

    TBitmap screen(file->SWidth, file->SHeight);
    const SavedImage& first = file->SavedImages[0];
    if (const ColorMapObject* colours =
            first.ImageDesc.ColorMap ? first.ImageDesc.ColorMap : file->SColorMap) {
        screen.Paste(to_pixels(first, *colours), first.ImageDesc.Left, first.ImageDesc.Top);
    }
    if (bleed) bleed_colours(screen);
    return screen;
}

std::optional<ImageSize> GIF_GetSize(ByteView data) {
    ByteReader reader(data);
    const GifFile file = open(reader);
    if (!file) return std::nullopt;
    return ImageSize{file->SWidth, file->SHeight};
}

}  // namespace skl
