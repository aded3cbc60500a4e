// The textures that a vector sprite brings along: the ramps of its gradients, and embedded bitmaps.
#pragma once

#include "runtime/sprites/vector/records.h"

namespace skl {

// The position is limited to 0 to 255.
uint32_t VectorGradient_ColourAt(const VectorGradientFill& fill, int position);
// Empty for an unknown type of gradient.
OwnedTexture VectorGradient_CreateRamp(const VectorGradientFill& fill);

struct EmbeddedBitmap {
    enum class Format : uint32_t {
        JpegWithSharedTables,
        Jpeg,
        JpegWithAlpha,
        Png,
        Gif,
        Palette,
        Raw15Bit,  // all raw formats are stored with four bytes to a pixel
        Raw24Bit,
        PaletteWithAlpha,
        Raw32Bit,
    };

    Format format = Format::Raw32Bit;
    int width = 0, height = 0;  // an encoded image knows its own
    ByteView data, alpha, palette, jpeg_tables;
};

// Empty when the image does not decode.
OwnedTexture VectorBitmap_CreateTexture(const EmbeddedBitmap& bitmap);

}  // namespace skl
