#include <bzlib.h>
#include <gif_lib.h>
#include <png.h>
#include <sys/resource.h>

#include <cstdio>

// Needs <cstdio> first.
#include <jpeglib.h>

#include "runtime/graphics/images/builtin_images.h"
#include "tests/support/graphics_test.h"
#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

using Images = CoreTest;

Bytes qoi(std::string_view magic, int width, int height, const Bytes& body, uint32_t unpacked_size = 0) {
    ByteWriter out;
    out.bytes(as_bytes(magic));
    out.u16(width);
    out.u16(height);
    out.u32(unpacked_size);
    out.bytes(body);
    return out.take();
}

Bytes wrapped_qoi(int width, int height, Bytes inner) {
    Bytes packed(1000);
    unsigned size = packed.size();
    BZ2_bzBuffToBuffCompress(reinterpret_cast<char*>(packed.data()), &size,
                             reinterpret_cast<char*>(inner.data()), inner.size(), 1, 0, 0);
    packed.resize(size);
    return qoi("2zoq", width, height, packed, inner.size());
}

Bytes png(uint32_t format, int width, const void* pixels, const Bytes& palette = {}) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = 1;
    image.format = format;
    image.colormap_entries = palette.size() / 4;
    Bytes file(1000);
    png_alloc_size_t size = file.size();
    png_image_write_to_memory(&image, file.data(), &size, 0, pixels, 0, palette.data());
    file.resize(size);
    return file;
}

// One row, with the colours red and green; green is transparent.
Bytes gif(Bytes indices) {
    ByteWriter out;
    const auto write = [](GifFileType* file, const GifByteType* bytes, int count) {
        static_cast<ByteWriter*>(file->UserData)->bytes({bytes, static_cast<size_t>(count)});
        return count;
    };
    GifColorType colours[] = {{255, 0, 0}, {0, 255, 0}};
    const ColorMapObject table = {2, 1, false, colours};
    const uint8_t control[] = {1, 0, 0, 1};
    const int width = static_cast<int>(indices.size());
    GifFileType* file = EGifOpen(&out, write, nullptr);
    EGifPutScreenDesc(file, width, 1, 8, 0, &table);
    EGifPutExtension(file, GRAPHICS_EXT_FUNC_CODE, sizeof control, control);
    EGifPutImageDesc(file, 0, 0, width, 1, false, nullptr);
    EGifPutLine(file, indices.data(), width);
    EGifCloseFile(file, nullptr);
    return out.take();
}

Bytes grey_jpeg(uint8_t value) {
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    Bytes file(2000);
    unsigned char* start = file.data();
    unsigned long size = file.size();
    jpeg_mem_dest(&jpeg, &start, &size);
    jpeg.image_width = jpeg.image_height = jpeg.input_components = 1;
    jpeg.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    JSAMPROW row = &value;
    jpeg_write_scanlines(&jpeg, &row, 1);
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    file.resize(size);
    return file;
}

std::vector<uint32_t> decoded(const Bytes& data) { return Image_Decode(data, false).value().pixels; }

TEST_F(Images, QoiDecodesEveryKindOfChunk) {
    const Bytes stream = {0x00,                      // the empty index
                          0xFF, 10,   20,   30, 40,  // a whole colour, stored at index 40
                          0x41,                      // twice more
                          0xBF,                      // -1, -1, -1
                          0xD0, 0x7F,                // -16, +7, -1
                          0xE0, 0x88, 0x7F,          // +1, +2, +3, -1
                          0xF1, 99,                  // only alpha
                          40};
    const uint32_t first = Pixel_Make(10, 20, 30, 40);
    EXPECT_THAT(decoded(qoi("fioq", 10, 1, stream)),
                ElementsAre(0, first, first, first, Pixel_Make(9, 19, 29, 40), Pixel_Make(249, 26, 28, 40),
                            Pixel_Make(250, 28, 31, 39), Pixel_Make(250, 28, 31, 99), first, 0));

    const std::vector<uint32_t> run = decoded(qoi("fioq", 300, 1, {0x61, 0x02}));
    EXPECT_EQ(std::ranges::count(run, kOpaqueBlack), 256 + 2 + 33);
    EXPECT_THAT(decoded(qoi("fioq", 2, 1, {0x7F, 0xFF})), ElementsAre(kOpaqueBlack, kOpaqueBlack));
}

TEST_F(Images, WrappedQoiMustAgreeWithItsWrapper) {
    const Bytes inner = qoi("fioq", 2, 1, {0xF8, 255, 0x40});
    EXPECT_THAT(decoded(wrapped_qoi(2, 1, inner)), ElementsAre(kOpaqueRed, kOpaqueRed));
    EXPECT_FALSE(QOI_Decode(wrapped_qoi(1, 1, inner)));
    EXPECT_FALSE(QOI_Decode(wrapped_qoi(2, 1, Bytes(inner.begin(), inner.begin() + 8))));
    EXPECT_FALSE(QOI_Decode(wrapped_qoi(2, 1, wrapped_qoi(2, 1, inner))));
    EXPECT_FALSE(QOI_Decode(qoi("fioq", 65535, 65535, {})));
}

TEST_F(Images, PngOfEveryColourTypeBecomesRgba) {
    const uint8_t bytes[] = {1, 0, 3};
    const uint16_t deep[] = {0x4040};
    EXPECT_THAT(decoded(png(PNG_FORMAT_GRAY, 1, bytes)), ElementsAre(Pixel_Make(1, 1, 1, 255)));
    EXPECT_THAT(decoded(png(PNG_FORMAT_GA, 1, bytes)), ElementsAre(Pixel_Make(1, 1, 1, 0)));
    EXPECT_THAT(decoded(png(PNG_FORMAT_RGB, 1, bytes)), ElementsAre(Pixel_Make(1, 0, 3, 255)));
    EXPECT_THAT(decoded(png(PNG_FORMAT_LINEAR_Y, 1, deep)), ElementsAre(0xFF404040));
    EXPECT_THAT(decoded(png(PNG_FORMAT_RGBA_COLORMAP, 2, bytes, {255, 0, 0, 255, 0, 0, 255, 128})),
                ElementsAre(0x80FF0000, kOpaqueRed));

    const TBitmap image = picture({"rg.", "bw."});
    EXPECT_EQ(decoded(PNG_Encode(image)), image.pixels);
}

TEST_F(Images, PngShrinksByTheGlobalScale) {
    Texture_SetGlobalScale(4);
    EXPECT_EQ(PNG_Decode(PNG_Encode(TBitmap(100, 60)), true)->width, 25);
    EXPECT_EQ(PNG_Decode(PNG_Encode(TBitmap(100, 60)), false)->width, 100);
    EXPECT_EQ(PNG_Decode(PNG_Encode(TBitmap(3, 1)), true)->width, 3);
    EXPECT_THAT(PNG_Decode(PNG_Encode(picture({"rr", "g."})), true)->pixels,
                ElementsAre(Pixel_Make(127, 63, 0, 191)));
    Texture_SetGlobalScale(1);
}

TEST_F(Images, GifAndJpeg) {
    const Bytes file = gif({0, 1, 1});
    EXPECT_THAT(ReadGIF(file, false)->pixels, ElementsAre(kOpaqueRed, 0x00FF00, 0x00FF00));
    EXPECT_THAT(ReadGIF(file, true)->pixels, ElementsAre(kOpaqueRed, 0x0000FF, 0x00FF00));

    Bytes without_image(file.begin(), file.begin() + 19);
    without_image.push_back(';');
    EXPECT_FALSE(ReadGIF(without_image, false));

    EXPECT_THAT(decoded(grey_jpeg(100)), ElementsAre(IsColour(0xFF646464)));
    EXPECT_THAT(error_of([] { ReadJPEG(Bytes{0xFF, 0xD8, 0xFF, 0xC0, 0, 1}); }), testing::Not(""));
}

TEST_F(Images, DamagedDataNeverCrashADecoder) {
    EXPECT_FALSE(PNG_Decode(as_bytes("not a picture")));
    EXPECT_EQ(take_console(), "Not a PNG\nReadPNG :: a PNG error occured\n");

    testing::internal::CaptureStderr();
    for (const Bytes& file : {PNG_Encode(picture({"rg", "b."})), gif({0, 1, 0, 1}), grey_jpeg(1),
                              wrapped_qoi(2, 1, qoi("fioq", 2, 1, {0x41}))}) {
        EXPECT_FALSE(Image_Decode(ByteView(file).first(file.size() / 2), false));
        for (size_t i = 0; i < file.size(); ++i) {
            Bytes damaged = file;
            damaged[i] ^= 0x07;
            const std::optional<TBitmap> image = Image_Decode(damaged, false);
            EXPECT_TRUE(!image || Image_GetSize(damaged) == (ImageSize{image->width, image->height}));
            Image_Decode(ByteView(file).first(i), false);
        }
    }
    testing::internal::GetCapturedStderr();
    EXPECT_THAT(take_console(), HasSubstr("ReadGIF :: a GIF error occured\n"));
}

TEST_F(Images, APngTakesNoMemoryForWhatItCannotHold) {
    Bytes file = PNG_Encode(TBitmap(1, 1));
    const Bytes size_of_16384{0, 0, 0x40, 0}, checksum{0xA9, 0xC8, 0x10, 0x84};
    for (const int at : {16, 20}) std::ranges::copy(size_of_16384, file.begin() + at);
    std::ranges::copy(checksum, file.begin() + 29);
    EXPECT_EQ(PNG_GetSize(file), (ImageSize{16384, 16384}));

    const auto most_kilobytes = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss;
    };
    const long before = most_kilobytes();
    EXPECT_FALSE(PNG_Decode(file));

    constexpr size_t kHeaderSize = 33;
    file.resize(kHeaderSize);
    std::ranges::copy(std::string_view("\x3F\xFF\xFF\xFFtEXtwords"), std::back_inserter(file));
    EXPECT_FALSE(PNG_Decode(file));
    EXPECT_LT(most_kilobytes() - before, 100'000);
}

TEST_F(Images, RawHeaderIsNotTrusted) {
    Bytes raw = RAW_Encode(TBitmap(2, 2));
    EXPECT_TRUE(RAW_Parse(raw));
    raw.pop_back();
    EXPECT_FALSE(RAW_Parse(raw));
    raw[12] = 1;
    EXPECT_TRUE(RAW_Parse(raw)->is_16_bit);
    raw[7] = 0x80;
    EXPECT_FALSE(RAW_Parse(raw));
}

TEST_F(Images, BackgroundRemovalBleedsAndSmooths) {
    const TBitmap source = picture({"rgb", "ggg"});
    EXPECT_THAT(CBitmap32(source, true, false, false).pixels,
                ElementsAre(kOpaqueRed, 0x0000FF, kOpaqueBlue, 0x0000FF, 0x00FF00, 0xFF0000));
    EXPECT_EQ(Pixel_Alpha(CBitmap32(source, true, true, false).at(0, 0)), 255 - 3 * 32);
    EXPECT_EQ(CBitmap32(picture({"."}), false, true, false).at(0, 0), kOpaqueBlack);
    EXPECT_EQ(CBitmap32(picture({"."}), false, false, true).at(0, 0), 0);
}

TEST_F(Images, BitmapsAreCutResizedAndMasked) {
    CBitmap32 image(picture({"rg", "b."}));
    EXPECT_THAT(CBitmap32(image, 1, 0, 1, 2).pixels, ElementsAre(kOpaqueGreen, 0));
    EXPECT_TRUE(CBitmap32(image, 1, 0, 2, 2).empty());
    EXPECT_TRUE(CBitmap32(image, -1, 0, 1, 1).empty());
    EXPECT_EQ(CBitmap32(TBitmap(10, 8)).GetAlphaBounds(), (RectF{9, 7, 0, 0}));
    EXPECT_THAT(CBitmap32(0, -5, 0x0000FF).pixels, ElementsAre(kOpaqueBlue));

    image.Resize(4, 2);
    EXPECT_EQ(image.pixels, picture({"rrgg", "bb.."}).pixels);
    image.SetAlphaFromBitmap(picture({"wr."}));
    EXPECT_THAT(CBitmap32(image, 0, 0, 4, 1).pixels,
                ElementsAre(kOpaqueRed, 0x550000FF, 0x00FF00, kOpaqueGreen));
}

TEST_F(Images, BuiltInImagesAreAllDrawn) {
    for (int index = kFirstParticleImage; index < kEmbeddedImageCount; ++index) {
        EXPECT_TRUE(EmbeddedImage_Draw(index).SolidBounds(100)) << index;
    }
    EXPECT_EQ(EmbeddedImage_CreateTexture(kEmbeddedImageCount), nullptr);

    const TBitmap font = DebugFont_Draw();
    for (int character = kDebugFontFirstCharacter; character <= '~'; ++character) {
        const DebugGlyph glyph = DebugFont_Glyph(character);
        const CBitmap32 cell(font, glyph.x, glyph.y, glyph.width, glyph.height);
        EXPECT_EQ(cell.SolidBounds().has_value(), character != ' ') << character;
    }
}

}  // namespace
}  // namespace skl::test
