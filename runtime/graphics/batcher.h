// The vertex batcher, through which everything is drawn. Requests with the same primitive type, texture and
// format, and no change of state between them, become one draw call.
//
// Whoever changes anything else that a draw depends on calls VertexBuilder_Flush first.
#pragma once

#include "runtime/graphics/render_states.h"
#include "runtime/graphics/vertex_format.h"

namespace skl {

struct PlatformTexture;

// The open batch. It is public only so that adding to it can be inlined.
struct VertexBatch {
    bool accepts(Primitive its_primitive, const PlatformTexture* its_texture, int its_format) const {
        return extendable && texture == its_texture && primitive == its_primitive && format == its_format &&
               !g_RenderStates.any_dirty();
    }

    Primitive primitive = Primitive::TriangleList;
    PlatformTexture* texture = nullptr;
    int format = 0;
    size_t stride = 0;
    bool extendable = false;  // not while there is no batch, and never for a strip or a fan
    size_t used = 0;          // bytes
    size_t capacity = 0;
    std::unique_ptr<uint8_t[]> memory;
};
inline VertexBatch g_VertexBatch;

// For the debug overlay, which resets them every frame.
struct GraphicsCounters {
    int64_t draws = 0;
    int64_t allocations = 0;
    int64_t texture_binds = 0;
};
inline GraphicsCounters g_GraphicsCounters;

// Starts another batch, or makes this one larger.
void VertexBuilder_MakeRoom(Primitive primitive, PlatformTexture* texture, int format, size_t count);

// Room for `count` vertices, which must be filled before the next call to the batcher or the render states.
// A null texture is white.
inline void* VertexBuilder_AllocVerts(Primitive primitive, PlatformTexture* texture, int format, int count) {
    VertexBatch& batch = g_VertexBatch;
    const size_t vertices = count > 0 ? static_cast<size_t>(count) : 0;
    ++g_GraphicsCounters.allocations;
    if (!batch.accepts(primitive, texture, format) || batch.used + vertices * batch.stride > batch.capacity)
        [[unlikely]]
        VertexBuilder_MakeRoom(primitive, texture, format, vertices);
    void* room = batch.memory.get() + batch.used;
    batch.used += vertices * batch.stride;
    return room;
}

// The same for ColourVertex, TexturedVertex or LitVertex.
template <typename Vertex>
Vertex* VertexBuilder_Alloc(Primitive primitive, PlatformTexture* texture, int count) {
    return static_cast<Vertex*>(VertexBuilder_AllocVerts(primitive, texture, Vertex::kFormat, count));
}

// Gives back the last vertices.
void VertexBuilder_UnallocVerts(int count);

// Draws the batch, then applies the render states that changed.
void VertexBuilder_Flush();

// For a texture that is about to be freed or flushed: draws the batch if it uses it.
void VertexBuilder_ForgetTexture(const PlatformTexture* texture);

// The white pixel that shapes are drawn with, so that they batch together. Null before graphics start.
PlatformTexture* Graphics_WhitePixel();

// Vertices that stay on the device.
struct DeviceVertexBuffer {
    std::unique_ptr<GpuBuffer> buffer;
    int format = 0;
    int count = 0;
};

// Nothing when the device has no room.
std::optional<DeviceVertexBuffer> DeviceVertexBuffer_Create(int format, int count, ByteView vertices);

constexpr bool VertexBuilder_SupportsStaticDraw(Primitive primitive) {
    return primitive != Primitive::TriangleFan;
}
void VertexBuilder_DrawBuffer(Primitive primitive, PlatformTexture* texture,
                              const DeviceVertexBuffer& vertices);

// Drops the batch without drawing it.
void VertexBuilder_Discard();

}  // namespace skl
