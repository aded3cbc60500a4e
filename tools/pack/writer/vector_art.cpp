#include "tools/pack/writer/vector_art.h"

#include "runtime/sprites/vector/block_format.h"

namespace pack {
namespace {

using namespace skl::vector_format;

skl::Bytes runs_of(const std::vector<bool>& mask) {
    skl::Bytes runs;
    for (size_t start = 0, end = 0; start < mask.size(); start = end) {
        while (end < mask.size() && end - start < kLongestRun && mask[end] == mask[start]) ++end;
        runs.push_back((mask[start] ? kSolidRun : 0) | (end - start - 1));
    }
    return runs;
}

class BlockWriter : skl::ByteWriter {
public:
    explicit BlockWriter(const VectorArt& art) : art_(art) {}

    skl::Bytes block() {
        const bool versioned = art_.version != kOldestVersion;
        u32(art_.jpeg_tables.size() | (versioned ? kHasVersion : 0));
        if (versioned) u32(art_.version);
        padded({art_.jpeg_tables});

        u32(art_.items.size());
        for (size_t id = 0; id < art_.items.size(); ++id) {
            words({art_.items[id].index() + 1, id});
            std::visit([this](const auto& item) { put(item); }, art_.items[id]);
        }
        frame_table();
        for (const std::vector<bool>& mask : art_.masks) {
            const skl::Bytes runs = runs_of(mask);
            u32(runs.size());
            padded({runs});
        }
        return take();
    }

private:
    void words(std::initializer_list<size_t> values) {
        for (const size_t value : values) u32(value);
    }

    void padded(std::initializer_list<skl::ByteView> parts) {
        for (const skl::ByteView part : parts) bytes(part);
        align(4);
    }

    template <typename Value>
    void all(const std::vector<Value>& values) {
        for (const Value& value : values) write(value);
    }

    void bounds() {
        write(std::array{art_.bounds.left, art_.bounds.right, art_.bounds.top, art_.bounds.bottom});
    }

    void put(const VectorArt::Transform& transform) {
        write(transform);
        write(std::array{0.0f, 0.0f, 1.0f});
    }

    void put(uint32_t colour) { u32(colour); }

    void put(const VectorArt::Gradient& gradient) {
        bool32(gradient.radial);
        if (art_.version >= kFirstWithPageImages) i32(gradient.frame);
        put(gradient.transform);
        u32(gradient.stops.size());
        all(gradient.stops);
    }

    void put(const VectorArt::BitmapFill& fill) {
        bool32(!fill.repeats);
        i32(fill.item);
        put(fill.transform);
    }

    void put(const VectorArt::Subshape& subshape) {
        const auto& [fill, line] = subshape;
        std::vector<const VectorArt::Mesh*> fringed;
        if (art_.version >= kFirstWithFillFringes) fringed.push_back(&fill);
        if (art_.version >= kFirstWithLineFringes) fringed.push_back(&line);

        write(std::array{0, fill.style, line.style});
        words({fill.vertices.size(), 0, fill.triangles.size(), line.vertices.size(), line.triangles.size()});
        for (const VectorArt::Mesh* mesh : fringed) words({mesh->edges.size(), mesh->normals.size()});
        for (const VectorArt::Mesh* mesh : {&fill, &line}) {
            all(mesh->vertices);
            all(mesh->triangles);
        }
        for (const VectorArt::Mesh* mesh : fringed) {
            all(mesh->edges);
            all(mesh->normals);
        }
    }

    void put(const VectorArt::Shape& shape) {
        bounds();
        u32(shape.size());
        for (const VectorArt::StyleGroup& group : shape) {
            words({group.fills.size(), group.line_colours.size(), group.subshapes.size()});
            for (const VectorArt::Fill& fill : group.fills) {
                u32(fill.index() + 1);
                std::visit([this](const auto& style) { put(style); }, fill);
            }
            all(group.line_colours);
            for (const VectorArt::Subshape& subshape : group.subshapes) put(subshape);
        }
    }

    void put(const VectorArt::Bitmap& bitmap) {
        write(std::array<int, 3>{bitmap.format, bitmap.width, bitmap.height});
        if (art_.version >= kFirstWithPageImages) return i32(bitmap.frame);
        words({bitmap.data.size(), bitmap.alpha.size(), bitmap.palette.size()});
        padded({bitmap.data, bitmap.alpha, bitmap.palette});
    }

    void put(const VectorArt::Placement& placed) {
        write(std::array<int, 4>{placed.item >= 0, placed.item, placed.depth, placed.clip_depth});
        for (const auto& [red, green, blue, alpha] : {placed.multiplier, placed.addend})
            write(std::array{blue, green, red, alpha});
        bounds();
        put(placed.transform);
    }

    void frame_table() {
        words({0, art_.frames.size()});
        bounds();
        u32(art_.masks.size());
        write(std::array{art_.mask_width, art_.mask_height});
        for (const VectorArt::Frame& frame : art_.frames) {
            u32(frame.size());
            bounds();
            for (const VectorArt::Placement& placed : frame) put(placed);
        }
    }

    const VectorArt& art_;
};

}  // namespace

skl::Bytes vector_block(const VectorArt& art) { return BlockWriter(art).block(); }

}  // namespace pack
