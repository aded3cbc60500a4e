#include "runtime/draw/primitive.h"

#include "runtime/core/reports/error.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/graphics/view.h"

namespace skl {
namespace {

struct PrimitiveBuilder {
    int type = 0;
    int texture = kNoTexture;
    std::optional<TexturePageEntry> entry;  // a copy, because its sprite may be deleted before the end
    float page_width = 1, page_height = 1;
    std::vector<TexturedVertex> vertices;
};
PrimitiveBuilder g_builder;

// Nothing for a number that is no primitive type.
std::optional<size_t> fewest_vertices(int type) {
    switch (static_cast<Primitive>(type)) {
        case Primitive::PointList: return 1;
        case Primitive::LineList:
        case Primitive::LineStrip: return 2;
        case Primitive::TriangleList:
        case Primitive::TriangleStrip:
        case Primitive::TriangleFan: return 3;
    }
    return std::nullopt;
}

void add_vertex(float x, float y, float u, float v, uint32_t colour) {
    if (g_builder.vertices.size() < kMostPrimitiveVertices)
        g_builder.vertices.push_back({u, v, colour, x, y, g_View.depth});
}

void add_mapped_vertex(float x, float y, float u, float v, uint32_t colour) {
    if (const std::optional<TexturePageEntry>& entry = g_builder.entry) {
        u = (entry->target_width * u + entry->source_x) / g_builder.page_width;
        v = (entry->target_height * v + entry->source_y) / g_builder.page_height;
    }
    add_vertex(x, y, u, v, colour);
}

}  // namespace

void Draw_PrimitiveBegin(int type, int64_t texture) {
    g_builder.type = type;
    g_builder.vertices.clear();
    g_builder.entry.reset();

    const TextureValue named = GR_Texture_FromValue(texture);
    g_builder.texture = named.slot;
    if (named.slot == kNoTexture && !named.entry && texture != kNoTexture)
        return Error_Raise("Illegal texture supplied.");
    const TextureSlot* page = GR_Texture_Resolve(named.slot);
    if (!page || !named.entry) return;
    g_builder.entry = *named.entry;
    g_builder.page_width = static_cast<float>(page->texture_width);
    g_builder.page_height = static_cast<float>(page->texture_height);
}

void Draw_Vertex(float x, float y) { add_vertex(x, y, 0, 0, Draw_GetColour()); }

void Draw_VertexColour(float x, float y, uint32_t colour, float alpha) {
    add_vertex(x, y, 0, 0, Colour_WithAlpha(colour, alpha));
}

void Draw_VertexTexture(float x, float y, float u, float v) {
    add_mapped_vertex(x, y, u, v, Draw_GetColour());
}

void Draw_VertexTextureColour(float x, float y, float u, float v, uint32_t colour, float alpha) {
    add_mapped_vertex(x, y, u, v, Colour_WithAlpha(colour, alpha));
}

PlatformTexture* Draw_PrimitiveTexture() {
    const TextureSlot* slot = GR_Texture_Resolve(g_builder.texture);
    return slot ? slot->texture : nullptr;
}

void Draw_PrimitiveEnd() {
    const std::vector<TexturedVertex>& vertices = g_builder.vertices;
    const std::optional<size_t> fewest = fewest_vertices(g_builder.type);
    if (!fewest || vertices.size() < *fewest) return;
    PlatformTexture* texture = Draw_PrimitiveTexture();
    std::copy(vertices.begin(), vertices.end(),
              VertexBuilder_Alloc<TexturedVertex>(static_cast<Primitive>(g_builder.type), texture,
                                                  static_cast<int>(vertices.size())));
}

void Draw_PrimitiveReset() { g_builder = {}; }

}  // namespace skl
