// What a vector sprite is made of. Fills and strokes arrive cut into triangles, so nothing is tessellated
// here. The reader has checked every index.
#pragma once

#include <array>
#include <utility>
#include <variant>
#include <vector>

#include "runtime/base/matrix.h"
#include "runtime/base/rect.h"
#include "runtime/graphics/textures/texture_slots.h"

namespace skl {

// Pixels to a shape unit.
inline constexpr float kVectorScale = 0.05f;

// Scales x and y, then moves.
constexpr Matrix Vector_Placement(Point scale, Point offset) {
    return {scale.x, 0, 0, 0, 0, scale.y, 0, 0, 0, 0, 1, 0, offset.x, offset.y, 0, 1};
}

// A texture slot that is freed with its owner.
class OwnedTexture {
public:
    OwnedTexture() = default;
    explicit OwnedTexture(const TBitmap& image) : slot_(GR_Texture_CreateFromBitmap(image)) {}
    OwnedTexture(OwnedTexture&& other) noexcept : slot_(std::exchange(other.slot_, kNoTexture)) {}
    OwnedTexture& operator=(OwnedTexture&& other) noexcept {
        std::swap(slot_, other.slot_);
        return *this;
    }
    ~OwnedTexture() { GR_Texture_Free(slot_); }

    int slot() const { return slot_; }

private:
    int slot_ = kNoTexture;
};

struct VectorSolidFill {
    uint32_t colour = 0;
};

struct VectorGradientFill {
    enum class Type { Linear = 0, Radial = 1 };
    struct Stop {
        int32_t ratio;  // 0 to 255
        uint32_t colour;
    };

    Type gradient_type = Type::Linear;
    int frame = -1;   // of the sprite, if the ramp is baked into a page
    Matrix matrix{};  // from shape units into the gradient's square
    std::vector<Stop> stops;
    OwnedTexture ramp;
};

struct VectorBitmapFill {
    bool repeats = false;
    int bitmap_index = -1;  // in the list of items
    Matrix matrix{};        // from shape units to the bitmap's pixels
};

// A fill of an unknown kind is empty.
using VectorFill = std::variant<std::monostate, VectorSolidFill, VectorGradientFill, VectorBitmapFill>;

// The fill or the stroke of a subshape.
struct VectorMesh {
    bool is_drawn() const { return style >= 0 && !triangles.empty(); }

    int style = -1;
    std::vector<Point> vertices;
    std::vector<std::array<uint16_t, 3>> triangles;
    std::vector<std::array<uint16_t, 2>> aa_pairs;  // the edges that get a fringe
    std::vector<Point> aa_normals;                  // outwards, by vertex
};

struct VectorSubshape {
    VectorMesh fill, line;
};

struct VectorStyleGroup {
    std::vector<VectorFill> fill_styles;
    std::vector<uint32_t> line_colours;
    std::vector<VectorSubshape> subshapes;
};

struct VectorShape {
    std::vector<VectorStyleGroup> style_groups;
};

struct VectorBitmap {
    int frame = -1;  // of the sprite, if the image is on a page
    OwnedTexture texture;
};

// An item of an unknown kind is empty.
using VectorItem = std::variant<std::monostate, VectorShape, VectorBitmap>;

// Red, green, blue and alpha.
using ColourVector = std::array<int32_t, 4>;

struct VectorDisplayItem {
    // Such an item is not seen. It masks those that follow, up to its clip depth.
    bool is_clip_layer() const { return clip_depth > 0; }

    bool has_shape = false;
    int shape_index = 0;
    int depth = 0;
    int clip_depth = 0;
    ColourVector multiplier{};  // 256 is 1
    ColourVector addend{};
    Matrix matrix{};
};

// Bounds are in pixels.
struct VectorFrame {
    RectF bounds;
    std::vector<VectorDisplayItem> display_items;
};

struct VectorFrameTable {
    RectF bounds;
    std::vector<VectorFrame> frame_list;
};

}  // namespace skl
