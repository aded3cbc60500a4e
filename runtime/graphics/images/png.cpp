// PNG images, through libpng. It leaves by longjmp on errors, so whatever has a destructor lives outside the
// functions that call setjmp.
#include <png.h>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr size_t kSignatureSize = 8;
constexpr int kBitDepth = 8;
constexpr size_t kBestCompression = 1032;  // deflate's limit

[[noreturn]] void leave_quietly(png_structp png, png_const_charp) { png_longjmp(png, 1); }
void ignore_warning(png_structp, png_const_charp) {}

class PNGReader {
public:
    explicit PNGReader(ByteView data) : unread_(data) {}
    ~PNGReader() { png_destroy_read_struct(&png_, &info_, nullptr); }
    PNGReader(const PNGReader&) = delete;
    PNGReader& operator=(const PNGReader&) = delete;

    // Also asks for every colour type and depth to be turned into 8-bit RGBA.
    bool ReadHeader() {
        if (unread_.size() < kSignatureSize || png_sig_cmp(unread_.data(), 0, kSignatureSize) != 0) {
            g_DebugConsole.Output("Not a PNG\n");
            return Fail();
        }
        if (!info_) return Fail();
        if (setjmp(png_jmpbuf(png_))) return Fail();
        png_set_read_fn(png_, this, Read);
        // A text takes the memory that it claims to need, and nobody reads it.
        constexpr int kAllThatPixelsDoNotNeed = -1;
        png_set_keep_unknown_chunks(png_, PNG_HANDLE_CHUNK_NEVER, nullptr, kAllThatPixelsDoNotNeed);
        png_read_info(png_, info_);
        stored_size_ = png_get_rowbytes(png_, info_) * png_get_image_height(png_, info_);
        png_set_expand(png_);
        png_set_strip_16(png_);
        png_set_gray_to_rgb(png_);
        png_set_add_alpha(png_, 0xFF, PNG_FILLER_AFTER);
        passes_ = png_set_interlace_handling(png_);
        png_read_update_info(png_, info_);
        return true;
    }

    ImageSize size() const {
        return {static_cast<int>(png_get_image_width(png_, info_)),
                static_cast<int>(png_get_image_height(png_, info_))};
    }

    bool ReadPixels(TBitmap& image) {
        if (!Image_SizeIsSane(size().width, size().height)) return Fail();
        if (stored_size_ / kBestCompression > unread_.size()) return Fail();
        image = TBitmap(size().width, size().height);
        if (setjmp(png_jmpbuf(png_))) return Fail();
        ReadRows(image);
        return true;
    }

private:
    static bool Fail() {
        g_DebugConsole.Output("ReadPNG :: a PNG error occured\n");
        return false;
    }

    static void Read(png_structp png, png_bytep destination, size_t count) {
        ByteView& unread = static_cast<PNGReader*>(png_get_io_ptr(png))->unread_;
        if (count > unread.size()) png_error(png, "truncated");
        std::copy_n(unread.begin(), count, destination);
        unread = unread.subspan(count);
    }

    void ReadRows(TBitmap& image) {
        for (int pass = 0; pass < passes_; ++pass) {
            for (int y = 0; y < image.height; ++y) {
                png_read_row(png_, reinterpret_cast<png_bytep>(&image.at(0, y)), nullptr);
            }
        }
    }

    ByteView unread_;
    png_structp png_ = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, leave_quietly, ignore_warning);
    png_infop info_ = png_create_info_struct(png_);
    int passes_ = 1;
    size_t stored_size_ = 0;  // of the pixels as they were before compression
};

class PNGWriter {
public:
    PNGWriter() = default;
    ~PNGWriter() { png_destroy_write_struct(&png_, &info_); }
    PNGWriter(const PNGWriter&) = delete;
    PNGWriter& operator=(const PNGWriter&) = delete;

    // Null, or what went wrong.
    const char* Write(const TBitmap& image) {
        if (!png_) return "png_create_write_struct failed\n";
        if (!info_) return "png_create_info_struct failed\n";
        if (setjmp(png_jmpbuf(png_))) return failure_;
        WriteStages(image);
        return nullptr;
    }

    Bytes Take() { return out_.take(); }

private:
    static void Append(png_structp png, png_bytep bytes, size_t count) {
        static_cast<ByteWriter*>(png_get_io_ptr(png))->bytes({bytes, count});
    }

    void WriteStages(const TBitmap& image) {
        failure_ = "Error during init_io\n";
        png_set_write_fn(png_, &out_, Append, [](png_structp) {});

        failure_ = "Error during writing header\n";
        png_set_IHDR(png_, info_, image.width, image.height, kBitDepth, PNG_COLOR_TYPE_RGBA,
                     PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_write_info(png_, info_);

        failure_ = "Error during writing bytes";
        const size_t row_size = image.width * sizeof(uint32_t);
        for (int y = 0; y < image.height; ++y) png_write_row(png_, &image.bytes()[y * row_size]);

        failure_ = "Error during end of write";
        png_write_end(png_, nullptr);
    }

    ByteWriter out_;
    png_structp png_ = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, leave_quietly, ignore_warning);
    png_infop info_ = png_create_info_struct(png_);
    const char* failure_ = nullptr;
};

}  // namespace

std::optional<TBitmap> PNG_Decode(ByteView data, bool scale_down) {
    PNGReader reader(data);
    TBitmap image;
    if (!reader.ReadHeader() || !reader.ReadPixels(image)) return std::nullopt;
    for (int scale = scale_down ? Texture_GetGlobalScale() : 1;
         scale >= 2 && image.width >= 2 && image.height >= 2; scale /= 2) {
        image = Image_Downsample2x2(image, image.width / 2, image.height / 2);
    }
    return image;
}

std::optional<ImageSize> PNG_GetSize(ByteView data) {
    PNGReader reader(data);
    return reader.ReadHeader() ? std::optional(reader.size()) : std::nullopt;
}

Bytes PNG_Encode(const TBitmap& image) {
    PNGWriter writer;
    const char* failure = writer.Write(image);
    if (!failure) return writer.Take();
    g_DebugConsole.Output("[write_png_file] %s", failure);
    return {};
}

bool write_png_file(const std::string& name, const TBitmap& image) {
    const Bytes file = PNG_Encode(image);
    return !file.empty() && LoadSave_WriteOrReport(name, file);
}

}  // namespace skl
