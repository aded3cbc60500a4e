// Draws what the batcher has gathered, with the current shader, textures and states.
#include <algorithm>
#include <utility>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/builtin_shaders.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/native_shader.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/textures/bindings.h"

namespace skl {
namespace {

Bytes fan_to_list(const uint8_t* fan, size_t count, size_t stride) {
    Bytes list;
    list.reserve(count * 3 * stride);
    for (size_t i = 1; i + 1 < count; ++i) {
        list.insert(list.end(), fan, fan + stride);
        list.insert(list.end(), fan + i * stride, fan + (i + 2) * stride);
    }
    return list;
}

BoundShader bind_shader(GpuDevice& device, int format) {
    const VertexFormat* description = VertexFormat_Describe(format);
    if (!description) return {};
    const CShader* shader = Shader_Current();
    if (!shader || !shader->native) return BuiltinShaders_Bind(device, *description);
    DeviceState_MarkDirty(kDirtyBuiltinConstants);  // the game shader takes their slots
    return shader->native->Bind(device, *description);
}

// The call comes with its vertices; this adds all else.
void VertexBuilder_DrawPrimitives(GpuDraw call, int format, PlatformTexture* texture) {
    GpuDevice* device = Graphics_Device();
    if (!device || call.vertex_count <= 0) return;
    ++g_GraphicsCounters.draws;
    GR_D3D_SetTexture(Shader_BaseTextureStage(), texture);
    call.stride = VertexFormat_Stride(format);
    const BoundShader shader = bind_shader(*device, format);
    if (!shader.program || !shader.layout)
        return g_DebugConsole.Output("Draw failed due to invalid input layout\n");
    call.program = shader.program;
    call.attributes = *shader.layout;
    DeviceState_Apply(*device);
    device->draw(call);
}

void draw_batch(const VertexBatch& batch, size_t bytes) {
    GpuDraw call;
    call.primitive = batch.primitive;
    call.vertices = batch.memory.get();
    Bytes list;
    if (batch.primitive == Primitive::TriangleFan) {
        list = fan_to_list(batch.memory.get(), bytes / batch.stride, batch.stride);
        call.primitive = Primitive::TriangleList;
        call.vertices = list.data();
        bytes = list.size();
    }
    call.vertex_count = static_cast<int>(bytes / batch.stride);
    VertexBuilder_DrawPrimitives(call, batch.format, batch.texture);
}

}  // namespace

void VertexBuilder_Flush() {
    g_VertexBatch.extendable = false;
    if (const size_t bytes = std::exchange(g_VertexBatch.used, 0)) draw_batch(g_VertexBatch, bytes);
    g_RenderStates.ApplyDirty();
}

std::optional<DeviceVertexBuffer> DeviceVertexBuffer_Create(int format, int count, ByteView vertices) {
    auto buffer = Graphics_CreateBuffer(static_cast<size_t>(count) * VertexFormat_Stride(format));
    if (!buffer) return {};
    buffer->write(vertices);
    return DeviceVertexBuffer{std::move(buffer), format, count};
}

void VertexBuilder_DrawBuffer(Primitive primitive, PlatformTexture* texture,
                              const DeviceVertexBuffer& vertices) {
    VertexBuilder_Flush();
    GpuDraw call;
    call.primitive = primitive;
    call.vertex_count = vertices.count;
    call.buffer = vertices.buffer.get();
    VertexBuilder_DrawPrimitives(call, vertices.format, texture);
}

}  // namespace skl
