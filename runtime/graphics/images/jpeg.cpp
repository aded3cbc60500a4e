// JPEG images, through libjpeg. It is left by longjmp on errors, so whatever has a destructor lives outside
// the functions that call setjmp.
#include <csetjmp>
#include <cstdio>

// Needs <cstdio> first.
#include <jpeglib.h>

#include "runtime/core/reports/error.h"
#include "runtime/graphics/images/codecs.h"

namespace skl {
namespace {

class JPEGReader {
public:
    JPEGReader() {
        jpeg_.err = jpeg_std_error(&errors_);
        jpeg_.client_data = this;
        errors_.error_exit = Leave;
    }
    ~JPEGReader() { jpeg_destroy_decompress(&jpeg_); }
    JPEGReader(const JPEGReader&) = delete;
    JPEGReader& operator=(const JPEGReader&) = delete;

    bool ReadHeader(ByteView data) {
        if (setjmp(exit_)) return false;
        jpeg_create_decompress(&jpeg_);
        jpeg_mem_src(&jpeg_, data.data(), data.size());
        int result;
        do {
            result = jpeg_read_header(&jpeg_, /*require_image=*/FALSE);
        } while (result == JPEG_HEADER_TABLES_ONLY);
        if (result != JPEG_HEADER_OK) return false;
        jpeg_calc_output_dimensions(&jpeg_);
        return true;
    }

    ImageSize size() const {
        return {static_cast<int>(jpeg_.output_width), static_cast<int>(jpeg_.output_height)};
    }

    bool ReadPixels(TBitmap& image) {
        if (!Image_SizeIsSane(size().width, size().height)) return false;
        image = TBitmap(size().width, size().height);
        line_.resize(static_cast<size_t>(image.width) * jpeg_.output_components);
        if (setjmp(exit_)) return false;
        ReadLines(image);
        return true;
    }

    // The library's message; empty when it had nothing to complain of.
    const char* message() const { return message_; }

private:
    [[noreturn]] static void Leave(j_common_ptr jpeg) {
        auto& reader = *static_cast<JPEGReader*>(jpeg->client_data);
        jpeg->err->format_message(jpeg, reader.message_);
        jpeg->err->output_message(jpeg);
        std::longjmp(reader.exit_, 1);
    }

    // Four components are passed on as they are.
    static uint32_t ToPixel(const uint8_t* sample, int components) {
        if (components < 3) return Pixel_Make(sample[0], sample[0], sample[0], 255);
        return Pixel_Make(sample[0], sample[1], sample[2], components == 4 ? sample[3] : 255);
    }

    void ReadLines(TBitmap& image) {
        jpeg_start_decompress(&jpeg_);
        const int components = jpeg_.output_components;
        for (int y = 0; y < image.height; ++y) {
            JSAMPROW line = line_.data();
            jpeg_read_scanlines(&jpeg_, &line, 1);
            for (int x = 0; x < image.width; ++x) image.at(x, y) = ToPixel(line + x * components, components);
        }
        jpeg_finish_decompress(&jpeg_);
    }

    jpeg_decompress_struct jpeg_{};
    jpeg_error_mgr errors_{};
    std::jmp_buf exit_;
    char message_[JMSG_LENGTH_MAX] = "";
    Bytes line_;
};

}  // namespace

std::optional<TBitmap> ReadJPEG(ByteView data, std::string* error) {
    JPEGReader reader;
    TBitmap image;
    if (reader.ReadHeader(data) && reader.ReadPixels(image)) return image;
    if (error) {
        *error = reader.message();
    } else if (*reader.message() != '\0') {
        Error_Raise("%s", reader.message());
    }
    return std::nullopt;
}

std::optional<ImageSize> JPEG_GetSize(ByteView data) {
    JPEGReader reader;
    return reader.ReadHeader(data) ? std::optional(reader.size()) : std::nullopt;
}

}  // namespace skl
