// Writes the block of a vector sprite, which is also the whole of a .zvs file. Lengths are in shape units,
// twenty to a pixel, and colours hold red in their lowest byte.
#pragma once

#include <array>
#include <variant>
#include <vector>

#include "runtime/base/bytes.h"
#include "runtime/base/rect.h"
#include "runtime/base/vector.h"

namespace pack {

struct VectorArt {
    // (x, y) becomes (a x + c y + tx, b x + d y + ty).
    struct Transform {
        float a = 1, c = 0, tx = 0, b = 0, d = 1, ty = 0;
    };

    struct Gradient {
        struct Stop {
            uint32_t ratio, colour;  // the ratio is 0 to 255
        };
        bool radial = false;
        Transform transform{};  // into the square from -16384 to 16384
        std::vector<Stop> stops{};
        int frame = -1;  // from version 8: the sprite's frame that holds the ramp
    };
    struct BitmapFill {
        int item = 0;  // an earlier one
        bool repeats = true;
        Transform transform{};  // into the bitmap's pixels
    };
    using Fill = std::variant<uint32_t, Gradient, BitmapFill>;

    struct Mesh {
        int style = -1;
        std::vector<skl::Point> vertices{};
        std::vector<std::array<uint32_t, 3>> triangles{};
        // The fringe: for fills from version 5, for lines from version 6.
        std::vector<std::array<uint32_t, 2>> edges{};
        std::vector<skl::Point> normals{};
    };
    struct Subshape {
        Mesh fill{}, line{};
    };
    struct StyleGroup {
        std::vector<Fill> fills{};
        std::vector<uint32_t> line_colours{};
        std::vector<Subshape> subshapes{};
    };
    using Shape = std::vector<StyleGroup>;

    struct Bitmap {
        enum Format { kJpegWithSharedTables, kJpeg, kJpegWithAlpha, kPng, kGif, kPalette, kRaw = 9 };
        Format format = kPng;
        int width = 0, height = 0;
        skl::Bytes data{}, alpha{}, palette{};  // below version 8
        int frame = -1;                         // from version 8
    };

    struct Placement {
        int item = 0;  // -1 for none
        int depth = 0;
        int clip_depth = 0;  // above 0: masks what follows, up to that depth
        Transform transform{};
        std::array<int, 4> multiplier{256, 256, 256, 256};  // red, green, blue, alpha
        std::array<int, 4> addend{};
    };
    using Frame = std::vector<Placement>;

    uint32_t version = 7;
    skl::Bytes jpeg_tables{};
    std::vector<std::variant<Shape, Bitmap>> items{};
    skl::RectF bounds{};  // of every frame
    std::vector<Frame> frames{};
    int mask_width = 0, mask_height = 0;
    std::vector<std::vector<bool>> masks{};  // row by row
};

skl::Bytes vector_block(const VectorArt& art);

}  // namespace pack
