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
    const auto primitive = static_cast<Primitive>(g_builder.type);
    const size_t count = Primitive_WholeVertices(primitive, g_builder.vertices.size());
    if (count == 0) return;
    std::copy_n(
        g_builder.vertices.begin(), count,
        VertexBuilder_Alloc<TexturedVertex>(primitive, Draw_PrimitiveTexture(), static_cast<int>(count)));
}

void Draw_PrimitiveReset() { g_builder = {}; }

}  // namespace skl
