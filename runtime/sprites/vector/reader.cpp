// Reads a vector block, and refuses one with a count or an index that does not fit.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "runtime/base/numeric.h"
#include "runtime/sprites/vector/block_format.h"
#include "runtime/sprites/vector/images.h"
#include "runtime/sprites/vector/vector_artwork.h"

namespace skl {
namespace {

using namespace vector_format;

enum ItemKind : uint32_t { kShapeItem = 1, kBitmapItem = 2 };
enum FillKind : uint32_t { kSolidFill = 1, kGradientFill = 2, kBitmapFill = 3 };
enum BitmapFlags : uint32_t { kRepeated = 0, kRepeatedUnsmoothed = 2 };

constexpr size_t kWord = sizeof(uint32_t);
constexpr size_t kRectWords = 4;

// Masks may leave out the empty runs at their end, but a few bytes must not claim all memory that way.
constexpr size_t kMostUnstoredMaskBytes = 32 << 20;

void require(bool condition) {
    if (!condition) throw ReadError("malformed vector data");
}

template <size_t kCorners>
bool all_below(const std::vector<std::array<uint16_t, kCorners>>& groups, size_t limit) {
    return std::ranges::all_of(groups, [&](const auto& group) { return std::ranges::max(group) < limit; });
}

void check_mesh(const VectorMesh& mesh, size_t style_count) {
    if (!mesh.is_drawn()) return;
    require(std::cmp_less(mesh.style, style_count) && all_below(mesh.triangles, mesh.vertices.size()) &&
            all_below(mesh.aa_pairs, std::min(mesh.vertices.size(), mesh.aa_normals.size())));
}

// The masks stay in runs until it is known that the sprite wants them.
struct StoredMasks {
    int width = 0, height = 0;
    std::vector<ByteView> runs;
};

class BlockReader {
public:
    BlockReader(ByteReader block, size_t page_images) : in_(block), page_images_(page_images) {}

    void read(VectorArtwork& artwork, StoredMasks& masks) {
        const uint32_t first = in_.u32();
        version_ = first & kHasVersion ? in_.u32() : kOldestVersion;
        jpeg_tables_ = padded_bytes(first & ~kHasVersion);
        artwork.vector_shapes = records(in_.u32(), [&] { return item(); });

        in_.skip(kWord);
        const uint32_t frame_count = std::max(in_.i32(), 0);
        artwork.vector_frames.bounds = bounds();
        const uint32_t mask_count = in_.u32();
        masks.width = in_.i32();
        masks.height = in_.i32();
        artwork.vector_frames.frame_list = records(frame_count, [&] { return frame(); });
        if (mask_count > 0) check_mask_size(masks, mask_count);
        masks.runs = records(mask_count, [&] { return padded_bytes(in_.u32()); });
    }

private:
    // The list grows as it is read, so a wrong count runs into the block's end before it costs memory.
    template <typename Read>
    std::vector<std::invoke_result_t<Read>> records(uint32_t count, Read read_one) {
        std::vector<std::invoke_result_t<Read>> list;
        while (list.size() < count) list.push_back(read_one());
        return list;
    }

    std::vector<Point> points(uint32_t count) {
        return records(count, [&] { return in_.read<Point>(); });
    }

    template <size_t kCorners>
    std::vector<std::array<uint16_t, kCorners>> indices(uint32_t count) {
        return records(count, [&] {
            std::array<uint16_t, kCorners> group;
            for (uint16_t& index : group) index = static_cast<uint16_t>(in_.u32());
            return group;
        });
    }

    ByteView padded_bytes(size_t count) {
        return in_.bytes((count + kWord - 1) / kWord * kWord).first(count);
    }

    Matrix matrix() {
        const auto [a, c, tx, b, d, ty] = in_.read<std::array<float, 6>>();
        in_.skip(3 * kWord);
        return {a, b, 0, 0, c, d, 0, 0, 0, 0, 1, 0, tx, ty, 0, 1};
    }

    RectF bounds() {
        RectF box;
        for (float* edge : {&box.left, &box.right, &box.top, &box.bottom}) {
            *edge = in_.f32() * kVectorScale;
            require(std::isfinite(*edge));
        }
        return box;
    }

    ColourVector colour_vector() {
        const auto [blue, green, red, alpha] = in_.read<ColourVector>();
        return {red, green, blue, alpha};
    }

    int page_image() {
        const int frame = version_ >= kFirstWithPageImages ? in_.i32() : -1;
        require(std::cmp_less(frame, page_images_));
        return frame;
    }

    VectorItem item() {
        const uint32_t kind = in_.u32();
        const uint32_t id = in_.u32();
        VectorItem read;
        if (kind == kShapeItem) read = shape();
        if (kind == kBitmapItem) read = bitmap();
        index_of_id_.emplace(std::holds_alternative<std::monostate>(read) ? 0 : id, item_count_++);
        return read;
    }

    VectorBitmap bitmap() {
        EmbeddedBitmap image;
        image.format = in_.read<EmbeddedBitmap::Format>();
        image.width = in_.i32();
        image.height = in_.i32();
        if (version_ >= kFirstWithPageImages) return {page_image(), {}};

        const size_t data_size = in_.u32(), alpha_size = in_.u32(), palette_size = in_.u32();
        ByteReader stored(padded_bytes(data_size + alpha_size + palette_size));
        image.data = stored.bytes(data_size);
        image.alpha = stored.bytes(alpha_size);
        image.palette = stored.bytes(palette_size);
        image.jpeg_tables = jpeg_tables_;
        return {-1, VectorBitmap_CreateTexture(image)};
    }

    VectorShape shape() {
        in_.skip(kRectWords * kWord);
        return {records(in_.u32(), [&] { return style_group(); })};
    }

    VectorStyleGroup style_group() {
        const auto [fills, lines, subshapes] = in_.read<std::array<uint32_t, 3>>();
        VectorStyleGroup group = {records(fills, [&] { return fill(); }),
                                  records(lines, [&] { return in_.u32(); }),
                                  records(subshapes, [&] { return subshape(); })};
        for (const VectorSubshape& part : group.subshapes) {
            check_mesh(part.fill, fills);
            check_mesh(part.line, lines);
        }
        return group;
    }

    VectorFill fill() {
        switch (in_.u32()) {
            case kSolidFill: return VectorSolidFill{in_.u32()};
            case kGradientFill: return gradient_fill();
            case kBitmapFill: return bitmap_fill();
            default: return {};
        }
    }

    VectorGradientFill gradient_fill() {
        VectorGradientFill gradient;
        gradient.gradient_type = in_.read<VectorGradientFill::Type>();
        gradient.frame = page_image();
        gradient.matrix = matrix();
        gradient.stops = records(in_.u32(), [&] { return in_.read<VectorGradientFill::Stop>(); });
        gradient.ramp = VectorGradient_CreateRamp(gradient);
        return gradient;
    }

    VectorBitmapFill bitmap_fill() {
        const uint32_t flags = in_.u32();
        const auto earlier = index_of_id_.find(in_.u32());
        return {flags == kRepeated || flags == kRepeatedUnsmoothed,
                earlier == index_of_id_.end() ? -1 : earlier->second, matrix()};
    }

    VectorSubshape subshape() {
        using Pair = std::array<uint32_t, 2>;
        VectorSubshape part;
        in_.skip(kWord);
        part.fill.style = in_.i32();
        part.line.style = in_.i32();
        const auto [fill_vertices, unused_pairs, fill_triangles, line_vertices, line_triangles] =
            in_.read<std::array<uint32_t, 5>>();
        const auto [fill_pairs, fill_normals] = version_ >= kFirstWithFillFringes ? in_.read<Pair>() : Pair{};
        const auto [line_pairs, line_normals] = version_ >= kFirstWithLineFringes ? in_.read<Pair>() : Pair{};

        part.fill.vertices = points(fill_vertices);
        in_.skip(unused_pairs * sizeof(Pair));
        part.fill.triangles = indices<3>(fill_triangles);
        part.line.vertices = points(line_vertices);
        part.line.triangles = indices<3>(line_triangles);
        part.fill.aa_pairs = indices<2>(fill_pairs);
        part.fill.aa_normals = points(fill_normals);
        part.line.aa_pairs = indices<2>(line_pairs);
        part.line.aa_normals = points(line_normals);
        return part;
    }

    VectorFrame frame() {
        const uint32_t count = std::max(in_.i32(), 0);
        return {bounds(), records(count, [&] { return display_item(); })};
    }

    VectorDisplayItem display_item() {
        VectorDisplayItem placed;
        placed.has_shape = in_.bool32();
        for (int* field : {&placed.shape_index, &placed.depth, &placed.clip_depth}) *field = in_.i32();
        placed.multiplier = colour_vector();
        placed.addend = colour_vector();
        in_.skip(kRectWords * kWord);
        placed.matrix = matrix();
        require(!placed.has_shape || (placed.shape_index >= 0 && placed.shape_index < item_count_));
        return placed;
    }

    void check_mask_size(const StoredMasks& masks, size_t count) const {
        require(masks.width >= 0 && masks.height >= 0);
        const size_t mask_bytes = (static_cast<size_t>(masks.width) + 7) / 8 * masks.height;
        require(mask_bytes <= (kMostUnstoredMaskBytes + kLongestRun * in_.remaining()) / count);
    }

    ByteReader in_;
    size_t page_images_;
    uint32_t version_ = kOldestVersion;
    ByteView jpeg_tables_;
    int item_count_ = 0;
    std::unordered_map<uint32_t, int> index_of_id_;  // of the items read so far
};

Bytes decode_mask(const CSprite& sprite, ByteView runs) {
    Bytes mask(sprite.MaskRowBytes() * sprite.height);
    const size_t width = sprite.width;
    size_t pixel = 0;
    for (const uint8_t run : runs) {
        const size_t end = std::min(pixel + (run & ~kSolidRun) + 1, width * sprite.height);
        for (; (run & kSolidRun) && pixel < end; ++pixel)
            mask[pixel / width * sprite.MaskRowBytes() + pixel % width / 8] |= 0x80 >> pixel % width % 8;
        pixel = end;
    }
    return mask;
}

void take_size_and_masks(CSprite& sprite, const RectF& bounds, const StoredMasks& masks) {
    const bool has_masks = !masks.runs.empty();
    sprite.width = has_masks ? masks.width : std::max(to_int(bounds.right), 0);
    sprite.height = has_masks ? masks.height : std::max(to_int(bounds.bottom), 0);
    sprite.FreeMasks();
    if (!sprite.use_mask) return;
    for (const ByteView runs : masks.runs) sprite.masks.push_back(decode_mask(sprite, runs));
}

int radius_around_box(const CSprite& sprite) {
    const auto farthest = [](float origin, float low, float high) {
        return std::max(std::fabs(low - origin), std::fabs(high - origin));
    };
    const Point corner = {farthest(sprite.xoffset, sprite.bbox.left, sprite.bbox.right),
                          farthest(sprite.yoffset, sprite.bbox.top, sprite.bbox.bottom)};
    return to_int(std::sqrt(Point_Dot(corner, corner)));
}

}  // namespace

bool VectorArtwork::ReadVectorData(CSprite& sprite, ByteReader block, Source source) {
    auto artwork = std::make_unique<VectorArtwork>();
    StoredMasks masks;
    try {
        BlockReader(block, sprite.frames.size()).read(*artwork, masks);
    } catch (const ReadError&) {
        return false;
    }

    if (source == Source::OwnFile) {
        sprite.use_mask = !masks.runs.empty();
        sprite.preload = true;
        sprite.bbox_mode = BBoxMode::Automatic;
    }
    take_size_and_masks(sprite, artwork->Bounds(), masks);
    if (source == Source::OwnFile || sprite.use_mask) sprite.bbox = artwork->Bounds();
    sprite.type = SpriteKind::Vector;
    sprite.num_subimages = static_cast<int>(artwork->vector_frames.frame_list.size());
    sprite.transparent = true;
    sprite.cull_radius = radius_around_box(sprite);
    sprite.artwork = std::move(artwork);
    return true;
}

}  // namespace skl
