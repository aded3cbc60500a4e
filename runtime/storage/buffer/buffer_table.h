// The table whose indices name buffers to scripts. Main thread only.
#pragma once

#include <memory>

#include "runtime/base/slots.h"
#include "runtime/storage/buffer/buffer.h"

namespace skl {

// What scripts may ask for.
constexpr bool Buffer_IsValidAlignment(int alignment) { return alignment >= 1 && alignment <= 1024; }

// These take the lowest empty index. Buffer_Create raises and gives -1 for an unknown kind.
int Buffer_Add(IBuffer buffer);
int Buffer_Create(int size, BufferKind kind, int alignment);
int Buffer_CreateFromMemory(ByteView bytes, BufferKind kind = BufferKind::Fixed, int alignment = 1);

// Null when the index names no buffer. Buffer_Require also raises "Illegal Buffer Index".
IBuffer* Buffer_Get(int index);
IBuffer* Buffer_Require(int index);
// Keeps the buffer alive even when its slot is emptied.
std::shared_ptr<IBuffer> Buffer_Share(int index);
// The same, and counts among its references until the last copy of the pointer is gone.
std::shared_ptr<IBuffer> Buffer_Hold(int index);

// Empties the slot whatever the buffer's reference count.
void Buffer_Free(int index);
void Buffer_FreeAll();

SlotUsage Buffer_CountLive();

}  // namespace skl
