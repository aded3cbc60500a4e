// Turns one shape of a vector sprite into batched triangles, with a fringe that fades out if wanted.
#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/view.h"
#include "runtime/sprites/vector/vector_artwork.h"

namespace skl {
namespace {

constexpr size_t kMostMeshVertices = 65536;  // what its indices can reach
constexpr size_t kMostVerticesAtOnce = 16384;
// From the gradient's square, which is 32768 wide around 0, to texture coordinates.
constexpr Matrix kGradientSpace = Vector_Placement({1.0f / 32768, 1.0f / 32768}, {0.5f, 0.5f});

// The mesh that is being drawn, in the room. A vertex is transformed once, however many triangles share it.
std::array<Point, kMostMeshVertices> g_positions, g_fringe_positions;

Point turned(Point p, const Matrix& m) { return {p.x * m[0] + p.y * m[4], p.x * m[1] + p.y * m[5]}; }
Point placed(Point p, const Matrix& m) { return turned(p, m) + Point{m[12], m[13]}; }

// What a mesh is filled with.
struct Paint {
    std::optional<uint32_t> colour{};  // else the texture alone has it
    PlatformTexture* texture = nullptr;
    Matrix mapping{};  // from shape units to texture coordinates
};

uint32_t vertex_colour(std::optional<uint32_t> colour, const ColourVector& tint,
                       const VectorDisplayItem& item) {
    const auto channel = [&](int k) {
        const int64_t tinted = colour ? Pixel_Channel(*colour, k) * tint[k] >> 8 : tint[k];
        return std::clamp<int64_t>((tinted * item.multiplier[k] >> 8) + item.addend[k], 0, 255);
    };
    return Pixel_Make(channel(0), channel(1), channel(2), channel(3));
}

// Calls `write` with room for the vertices of each element.
template <typename Vertex, size_t kVerticesEach, typename Element, typename Write>
void emit_in_chunks(const std::vector<Element>& elements, PlatformTexture* texture, Write write) {
    for (std::span<const Element> left = elements; !left.empty();) {
        const size_t count = std::min(left.size(), kMostVerticesAtOnce / kVerticesEach);
        auto* out = VertexBuilder_Alloc<Vertex>(Primitive::TriangleList, texture, count * kVerticesEach);
        for (const Element& element : left.first(count)) {
            const std::array<Vertex, kVerticesEach> vertices = write(element);
            out = std::ranges::copy(vertices, out).out;
        }
        left = left.subspan(count);
    }
}

class ShapePainter {
public:
    ShapePainter(const CSprite& sprite, const std::vector<VectorItem>& items, const VectorDisplayItem& item,
                 const VectorPen& pen)
        : sprite_(sprite), items_(items), item_(item), pen_(pen) {}

    void draw(const VectorStyleGroup& group) {
        page_is_missing_ = false;
        for (const auto& [fill, line] : group.subshapes) {
            if (fill.is_drawn()) {
                if (!fits(fill)) continue;
                const std::optional<Paint> paint = std::visit(
                    [&](const auto& style) { return paint_of(style); }, group.fill_styles[fill.style]);
                if (page_is_missing_) return;
                if (paint) draw(fill, *paint);
            }
            if (line.is_drawn()) draw(line, solid_paint(group.line_colours[line.style]));
        }
    }

private:
    struct PageImage {
        const TexturePageEntry& entry;
        const TextureSlot& page;

        // The texture coordinates of a point that is given in pixels of the entry's source.
        Matrix mapping(Point scale) const {
            return Vector_Placement(
                {scale.x * page.inverse_width, scale.y * page.inverse_height},
                {entry.source_x * page.inverse_width, entry.source_y * page.inverse_height});
        }
    };

    bool fits(const VectorMesh& fill) const {
        if (fill.vertices.size() > kMostMeshVertices) {
            g_DebugConsole.Output("SWF subshape has too many verts!!\n");
        } else if (pen_.antialias && fill.aa_normals.size() > kMostMeshVertices) {
            g_DebugConsole.Output("SWF subshape has too many aa verts!!\n");
        } else {
            return true;
        }
        return false;
    }

    std::optional<PageImage> page_image(size_t frame) const {
        const TexturePageEntry* entry = frame < sprite_.frames.size() ? sprite_.frames[frame] : nullptr;
        const TextureSlot* page = entry ? GR_Texture_Resolve(entry->page) : nullptr;
        if (!page) return {};
        return PageImage{*entry, *page};
    }

    // A game's shader expects a texture, and gets the first pixel of the first image.
    Paint solid_paint(uint32_t colour) const {
        const std::optional<PageImage> image = Shader_Current() ? page_image(0) : std::nullopt;
        return image ? Paint{colour, image->page.texture, image->mapping({0, 0})} : Paint{colour};
    }

    static Paint texture_paint(const TextureSlot& slot, const Matrix& first, const Matrix& then,
                               int address) {
        g_RenderStates.SetSamplerState(0, SamplerState::AddressU, address);
        g_RenderStates.SetSamplerState(0, SamplerState::AddressV, address);
        return {{}, slot.texture, Matrix_Multiply(first, then)};
    }

    std::optional<Paint> without_page() {
        page_is_missing_ = true;
        return {};
    }

    static std::optional<Paint> paint_of(std::monostate) { return {}; }
    std::optional<Paint> paint_of(const VectorSolidFill& fill) const { return solid_paint(fill.colour); }

    std::optional<Paint> paint_of(const VectorGradientFill& fill) {
        if (fill.frame < 0) {
            const TextureSlot* ramp = GR_Texture_Resolve(fill.ramp.slot());
            if (!ramp) return {};
            return texture_paint(*ramp, fill.matrix, kGradientSpace, kAddressClamp);
        }
        const std::optional<PageImage> image = page_image(fill.frame);
        if (!image) return without_page();
        const Point last_pixel = {image->entry.source_width - 1.0f, image->entry.source_height - 1.0f};
        return texture_paint(image->page, Matrix_Multiply(fill.matrix, kGradientSpace),
                             image->mapping(last_pixel), kAddressClamp);
    }

    std::optional<Paint> paint_of(const VectorBitmapFill& fill) {
        const auto* bitmap =
            fill.bitmap_index < 0 ? nullptr : std::get_if<VectorBitmap>(&items_[fill.bitmap_index]);
        if (!bitmap) return {};
        const int address = fill.repeats ? kAddressWrap : kAddressClamp;
        if (bitmap->frame < 0) {
            const TextureSlot* own = GR_Texture_Resolve(bitmap->texture.slot());
            if (!own) return {};
            return texture_paint(*own, fill.matrix,
                                 Vector_Placement({own->inverse_width, own->inverse_height}, {}), address);
        }
        const std::optional<PageImage> image = page_image(bitmap->frame);
        if (!image) return without_page();
        const TexturePageEntry& entry = image->entry;
        const Point reduction = {1.0f * entry.source_width / entry.frame_width,
                                 1.0f * entry.source_height / entry.frame_height};
        return texture_paint(image->page, fill.matrix, image->mapping(reduction), address);
    }

    void draw(const VectorMesh& mesh, const Paint& paint) const {
        const size_t vertices = std::min(mesh.vertices.size(), kMostMeshVertices);
        for (size_t k = 0; k < vertices; ++k) g_positions[k] = placed(mesh.vertices[k], pen_.transform);
        const size_t normals = pen_.antialias ? std::min(mesh.aa_normals.size(), vertices) : 0;
        for (size_t k = 0; k < normals; ++k)
            g_fringe_positions[k] =
                g_positions[k] + turned(mesh.aa_normals[k] * pen_.fringe_width, pen_.transform);

        const float depth = g_View.depth;
        if (!paint.texture) {
            return emit(mesh, paint, [&](Point at, Point, uint32_t colour) {
                return ColourVertex{at.x, at.y, depth, colour};
            });
        }
        emit(mesh, paint, [&](Point at, Point in_shape, uint32_t colour) {
            const Point uv = placed(in_shape, paint.mapping);
            return TexturedVertex{uv.x, uv.y, colour, at.x, at.y, depth};
        });
    }

    template <typename MakeVertex>
    void emit(const VectorMesh& mesh, const Paint& paint, MakeVertex make) const {
        using Vertex = std::invoke_result_t<MakeVertex, Point, Point, uint32_t>;
        const ColourVector& tint = pen_.tint;
        const uint32_t colour = vertex_colour(paint.colour, tint, item_);
        const uint32_t fringe_colour = vertex_colour(paint.colour, {tint[0], tint[1], tint[2], 0}, item_);
        const auto inner = [&](int k) { return make(g_positions[k], mesh.vertices[k], colour); };
        const auto outer = [&](int k) {
            return make(g_fringe_positions[k], mesh.vertices[k] + mesh.aa_normals[k] * pen_.fringe_width,
                        fringe_colour);
        };

        if (pen_.antialias) {
            emit_in_chunks<Vertex, 6>(mesh.aa_pairs, paint.texture, [&](const auto& edge) {
                const auto [a, b] = edge;
                return std::array{inner(a), inner(b), outer(a), outer(a), inner(b), outer(b)};
            });
        }
        emit_in_chunks<Vertex, 3>(mesh.triangles, paint.texture, [&](const auto& corners) {
            return std::array{inner(corners[0]), inner(corners[1]), inner(corners[2])};
        });
    }

    const CSprite& sprite_;
    const std::vector<VectorItem>& items_;
    const VectorDisplayItem& item_;
    const VectorPen& pen_;
    bool page_is_missing_ = false;  // which ends the style group
};

}  // namespace

void VectorArtwork::DrawVectorShape(const CSprite& sprite, const VectorDisplayItem& item,
                                    const VectorPen& pen) const {
    const auto* shape = std::get_if<VectorShape>(&vector_shapes[item.shape_index]);
    if (!shape) return;
    ShapePainter painter(sprite, vector_shapes, item, pen);
    for (const VectorStyleGroup& group : shape->style_groups) painter.draw(group);
}

}  // namespace skl
