#include "runtime/graphics/images/gif_animation.h"

#include <gif_lib.h>

#include "runtime/core/reports/error.h"

namespace skl {
namespace {

constexpr int kColourBits = 8;

// Three bits of red, three of green and two of blue.
uint8_t fixed_index(uint32_t colour) {
    return Colour_GetRed(colour) / 32 << 5 | Colour_GetGreen(colour) / 32 << 2 | Colour_GetBlue(colour) / 64;
}

Palette fixed_palette() {
    const auto middle = [](int level, int levels) { return (2 * level + 1) * 255 / (2 * levels); };
    Palette palette;
    for (int i = 0; i < std::ssize(palette); ++i)
        palette[i] = Colour_FromRGB(middle(i >> 5, 8), middle(i >> 2 & 7, 8), middle(i & 3, 4));
    return palette;
}

class ColourMap {
public:
    explicit ColourMap(const Palette& palette) {
        std::transform(palette.begin(), palette.end(), colours_.begin(), [](uint32_t colour) {
            return GifColorType{Pixel_Channel(colour, 0), Pixel_Channel(colour, 1), Pixel_Channel(colour, 2)};
        });
    }
    ColourMap(const ColourMap&) = delete;
    ColourMap& operator=(const ColourMap&) = delete;

    const ColorMapObject* get() const { return &map_; }

private:
    std::array<GifColorType, std::tuple_size_v<Palette>> colours_;
    ColorMapObject map_{static_cast<int>(colours_.size()), kColourBits, false, colours_.data()};
};

int append_bytes(GifFileType* gif, const GifByteType* bytes, int count) {
    auto* file = static_cast<Bytes*>(gif->UserData);
    file->insert(file->end(), bytes, bytes + count);
    return count;
}

bool put_frame(GifFileType* gif, const GifAnimation::Frame& frame) {
    constexpr std::string_view kLoopApplication = "NETSCAPE2.0";
    constexpr GifByteType kLoopForEver[] = {1, 0, 0};
    const GraphicsControlBlock control{DISPOSAL_UNSPECIFIED, false, frame.delay, NO_TRANSPARENT_COLOR};
    GifByteType control_bytes[4];
    EGifGCBToExtension(&control, control_bytes);

    Bytes indices = frame.indices;  // the encoder writes to them
    return EGifPutExtensionLeader(gif, APPLICATION_EXT_FUNC_CODE) &&
           EGifPutExtensionBlock(gif, kLoopApplication.size(), kLoopApplication.data()) &&
           EGifPutExtensionBlock(gif, sizeof kLoopForEver, kLoopForEver) && EGifPutExtensionTrailer(gif) &&
           EGifPutExtension(gif, GRAPHICS_EXT_FUNC_CODE, sizeof control_bytes, control_bytes) &&
           EGifPutImageDesc(gif, 0, 0, gif->SWidth, gif->SHeight, false, ColourMap(frame.palette).get()) &&
           EGifPutLine(gif, indices.data(), static_cast<int>(indices.size()));
}

}  // namespace

GifAnimation::GifAnimation(int width, int height, uint32_t background)
    : width_(width), height_(height), background_(background) {}

bool GifAnimation::AddFrame(const TBitmap& source, int x, int y, int delay, bool quantise) {
    TBitmap image(width_, height_, quantise ? kColourBlack : background_);
    image.Paste(source, -std::clamp(x, -width_, source.width), -std::clamp(y, -height_, source.height));
    if (quantise && image.pixels.size() < ColourQuantiser::kFewestPixels) {
        Error_Raise("Gif too small");
        return false;
    }

    std::optional<ColourQuantiser> learnt;
    if (quantise) learnt.emplace(image.pixels);
    Frame frame{learnt ? learnt->palette() : fixed_palette(), {}, delay};
    frame.indices.reserve(image.pixels.size());
    for (const uint32_t pixel : image.pixels)
        frame.indices.push_back(learnt ? learnt->index_of(pixel) : fixed_index(pixel));
    frames_.push_back(std::move(frame));
    return true;
}

std::optional<Bytes> GifAnimation::Encode() const {
    Bytes file;
    GifFileType* gif = EGifOpen(&file, append_bytes, nullptr);
    if (!gif) return std::nullopt;
    EGifSetGifVersion(gif, true);
    const bool written = EGifPutScreenDesc(gif, width_, height_, kColourBits, fixed_index(background_),
                                           ColourMap(fixed_palette()).get()) &&
                         std::all_of(frames_.begin(), frames_.end(),
                                     [=](const Frame& frame) { return put_frame(gif, frame); });
    if (!EGifCloseFile(gif, nullptr) || !written) return std::nullopt;
    return file;
}

}  // namespace skl
