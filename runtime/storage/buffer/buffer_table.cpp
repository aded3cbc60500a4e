#include "runtime/storage/buffer/buffer_table.h"

#include <algorithm>

#include "runtime/core/error.h"

namespace skl {
namespace {

constexpr size_t kFirstCapacity = 32;

std::vector<std::shared_ptr<IBuffer>> g_buffers;

bool in_table(int index) { return static_cast<size_t>(index) < g_buffers.size(); }

}  // namespace

int Buffer_Add(IBuffer buffer) {
    const size_t index = std::find(g_buffers.begin(), g_buffers.end(), nullptr) - g_buffers.begin();
    if (index == g_buffers.size()) g_buffers.resize(std::max(kFirstCapacity, 2 * index));
    g_buffers[index] = std::make_shared<IBuffer>(std::move(buffer));
    return static_cast<int>(index);
}

int Buffer_Create(int size, BufferKind kind, int alignment) {
    if (kind >= BufferKind::Fixed && kind <= BufferKind::VertexBuffer)
        return Buffer_Add({size, kind, alignment});
    Error_Raise(
        "Unknown buffer type, should be one of buffer_fixed, buffer_grow, buffer_wrap, buffer_fast, "
        "buffer_vbuffer");
    return -1;
}

int Buffer_CreateFromMemory(ByteView bytes, BufferKind kind, int alignment) {
    IBuffer buffer(bytes, kind, alignment);
    if (kind == BufferKind::Fast) buffer.Seek(SeekBase::End, 0);
    return Buffer_Add(std::move(buffer));
}

IBuffer* Buffer_Get(int index) { return in_table(index) ? g_buffers[index].get() : nullptr; }

IBuffer* Buffer_Require(int index) {
    IBuffer* buffer = Buffer_Get(index);
    if (!buffer) Error_Raise("Illegal Buffer Index %d", index);
    return buffer;
}

std::shared_ptr<IBuffer> Buffer_Share(int index) { return in_table(index) ? g_buffers[index] : nullptr; }

std::shared_ptr<IBuffer> Buffer_Hold(int index) {
    const std::shared_ptr<IBuffer> buffer = Buffer_Share(index);
    if (!buffer) return nullptr;
    ++buffer->references;
    return {buffer.get(), [buffer](IBuffer*) { --buffer->references; }};
}

void Buffer_Free(int index) {
    if (in_table(index)) g_buffers[index] = nullptr;
}

void Buffer_FreeAll() { g_buffers.clear(); }

SlotUsage Buffer_CountLive() {
    SlotUsage usage{.capacity = static_cast<int>(g_buffers.size())};
    for (int index = 0; index < usage.capacity; ++index) {
        if (g_buffers[index]) usage = {usage.count + 1, index, usage.capacity};
    }
    return usage;
}

}  // namespace skl
