#include "runtime/storage/buffer/buffer_table.h"

#include <algorithm>

#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/error.h"

namespace skl {
namespace {

constexpr size_t kFirstCapacity = 32;

std::vector<std::shared_ptr<IBuffer>> g_buffers;

}  // namespace

int Buffer_Add(IBuffer buffer) {
    const size_t doubling = std::max(kFirstCapacity, g_buffers.size());
    return put_in_free_slot(g_buffers, Deletable<IBuffer>(std::make_unique<IBuffer>(std::move(buffer))),
                            doubling);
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

IBuffer* Buffer_Get(int index) { return slot_at(g_buffers, index); }

IBuffer* Buffer_Require(int index) {
    IBuffer* buffer = Buffer_Get(index);
    if (!buffer) Error_Raise("Illegal Buffer Index %d", index);
    return buffer;
}

std::shared_ptr<IBuffer> Buffer_Share(int index) { return Buffer_Get(index) ? g_buffers[index] : nullptr; }

std::shared_ptr<IBuffer> Buffer_Hold(int index) {
    const std::shared_ptr<IBuffer> buffer = Buffer_Share(index);
    if (!buffer) return nullptr;
    ++buffer->references;
    return {buffer.get(), [buffer](IBuffer*) { --buffer->references; }};
}

void Buffer_Free(int index) {
    if (Buffer_Get(index)) g_buffers[index] = nullptr;
}

void Buffer_FreeAll() { g_buffers.clear(); }

SlotUsage Buffer_CountLive() { return usage_of(g_buffers); }

}  // namespace skl
