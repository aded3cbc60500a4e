#include "runtime/graphics/batcher.h"

#include <algorithm>

namespace skl {
namespace {

constexpr size_t kFirstCapacity = 64 << 10;
// Some 100,000 sprites. A batch is drawn rather than grown beyond this.
constexpr size_t kMaxBatchBytes = 16 << 20;

void reserve(VertexBatch& batch, size_t bytes) {
    if (batch.memory && bytes <= batch.capacity) return;
    const size_t capacity = std::bit_ceil(std::max(bytes, kFirstCapacity));
    auto larger = std::make_unique<uint8_t[]>(capacity);
    std::copy_n(batch.memory.get(), batch.used, larger.get());
    batch.memory = std::move(larger);
    batch.capacity = capacity;
}

}  // namespace

void VertexBuilder_MakeRoom(Primitive primitive, PlatformTexture* texture, int format, size_t count) {
    VertexBatch& batch = g_VertexBatch;
    if (!batch.accepts(primitive, texture, format) || batch.used + count * batch.stride > kMaxBatchBytes) {
        VertexBuilder_Flush();
        batch.primitive = primitive;
        batch.texture = texture;
        batch.format = format;
        batch.stride = std::max(VertexFormat_Stride(format), 0);
        batch.extendable = Primitive_IsList(primitive);
    }
    reserve(batch, batch.used + count * batch.stride);
}

void VertexBuilder_UnallocVerts(int count) {
    g_VertexBatch.used -= std::min(g_VertexBatch.used, std::max(count, 0) * g_VertexBatch.stride);
}

void VertexBuilder_ForgetTexture(const PlatformTexture* texture) {
    if (g_VertexBatch.texture != texture) return;
    VertexBuilder_Flush();
    g_VertexBatch.texture = nullptr;
}

void VertexBuilder_Discard() { g_VertexBatch = {}; }

}  // namespace skl
