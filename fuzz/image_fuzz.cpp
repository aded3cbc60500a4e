// Add a JPEG and a GIF file of your own to the seeds.
#include "fuzz/fuzz.h"
#include "runtime/graphics/images/codecs.h"

void fuzz::prepare() {
    const skl::TBitmap image(3, 2, 0x80FF4020);
    write_seed("png", skl::as_text(skl::PNG_Encode(image)));
    write_seed("raw", skl::as_text(skl::RAW_Encode(image)));
    write_seed("qoi", {"fioq\x02\0\x02\0\x04\0\0\0\xF1\x80\x41\x01", 16});
}

void fuzz::try_input(skl::ByteView input) {
    // Larger images are legal, but only slow the search.
    constexpr int64_t kMostPixels = 1 << 20;
    skl::RAW_Parse(input);
    const auto size = skl::Image_GetSize(input);
    if (!size || int64_t{size->width} * size->height <= kMostPixels) skl::Image_Decode(input, true);
}
