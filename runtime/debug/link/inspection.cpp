// Looking into structs, arrays, buffers and textures, and the answer to watches.
#include <algorithm>

#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"
#include "runtime/debug/link/answers.h"
#include "runtime/debug/link/link_state.h"
#include "runtime/debug/link/values.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

constexpr int64_t kBufferBlock = 1024;

bool is_hidden(const ZVObjectBase& holder) {
    return &holder == &GlobalObject() ||
           (holder.class_name && holder.class_name == std::string_view("[[Method]]"));
}

void Debug_WriteStructChain(ByteWriter& reply, ZVObjectBase& object) {
    CountedList list(reply);
    for (const ZVObjectBase* holder = &object; holder; holder = holder->prototype) {
        if (is_hidden(*holder)) continue;
        // A copy, since a getter may add members.
        for (const Member& member : std::vector(holder->members.begin(), holder->members.end())) {
            if (member.value.is_unset()) continue;
            list.add();
            Debug_WriteVariableName(reply, member.slot);
            Debug_WriteValue(
                reply, member.value.is_undefined() ? member.value : Variable_ReadSlot(object, member.slot));
        }
    }
}

void skip_list(ByteReader& request, size_t entry_size) {
    request.skip(request.count(entry_size) * entry_size);
}

// Each is a name and the places in the bytecode that refer to it.
void skip_fix_ups(ByteReader& request, size_t place_size) {
    for (uint32_t left = request.count(2 * sizeof(uint32_t)); left > 0; --left) {
        Debug_ReadString(request);
        skip_list(request, place_size);
    }
}

void skip_watch_program(ByteReader& request) {
    constexpr size_t kWord = sizeof(uint32_t);
    skip_list(request, 1);             // bytecode
    skip_fix_ups(request, 2 * kWord);  // variables
    skip_fix_ups(request, kWord);      // functions
    for (uint32_t left = request.count(kWord); left > 0; --left) Debug_ReadString(request);
    skip_list(request, kWord);
}

PlatformTexture* readable_texture(int slot) {
    if (!Graphics_Device() || g_DebuggerLink.in_dialog) return nullptr;
    VertexBuilder_Flush();
    const TextureSlot* found = GR_Texture_GetSlot(slot);
    return found && found->resident() && found->texture->format == SurfaceFormat::Rgba8Unorm ? found->texture
                                                                                             : nullptr;
}

}  // namespace

void Debug_AnswerStruct(ByteReader& request, ByteWriter& reply) {
    const uint64_t address = request.u64();
    ZVObjectBase* object = Debug_ResolveHandle(address);
    reply.u64(address);
    reply.bool32(object);
    if (object) Debug_WriteStructChain(reply, *object);
}

void Debug_AnswerArray(ByteReader& request, ByteWriter& reply) {
    const uint64_t address = request.u64();
    request.skip(sizeof(int32_t));
    const auto* array = dynamic_cast<RefDynamicArrayOfRValue*>(Debug_ResolveHandle(address));
    const int length = array ? array->GetLength() : 0, start = 0;
    reply.u64(address);
    reply.write(std::array{length, start, length});
    for (int index = start; index < length; ++index) Debug_WriteValue(reply, array->items[index]);
}

// A watch is a bytecode program, which nothing here can run.
void Debug_AnswerWatch(ByteReader& request, ByteWriter& reply) {
    reply.u32(request.u32());
    Debug_ReadString(request);
    skip_watch_program(request);
    Debug_WriteValue(reply, "Unable to evaluate");
}

void Debug_AnswerBuffer(ByteReader& request, ByteWriter& reply) {
    const int index = request.i32();
    const int64_t block = request.u32();
    reply.i32(index);
    const IBuffer* buffer = Buffer_Get(index);
    if (!buffer) return reply.i32(kDebugMissing);
    const int offset = std::min(block, (buffer->size() - 1) / kBufferBlock) * kBufferBlock;
    const int count = std::min<int64_t>(buffer->size() - offset, kBufferBlock);
    reply.write(std::array{buffer->size(), static_cast<int>(buffer->kind()), buffer->alignment(),
                           buffer->position(), offset, count});
    reply.bytes(buffer->bytes().subspan(offset, count));
}

void Debug_AnswerPixels(ByteReader& request, ByteWriter& reply) {
    const int id = request.i32();
    const bool is_texture = request.bool32();
    const int slot = is_texture ? id : GR_Surface_GetTexture(id);
    PlatformTexture* texture = readable_texture(slot);
    const Bytes pixels =
        texture ? GR_Texture_ReadPixels(texture, {0, 0, texture->width, texture->height}) : Bytes();
    if (pixels.empty()) return reply.i32(kDebugMissing);
    reply.write(std::array{slot, is_texture ? kNoSurface : id, texture->width, texture->height});
    reply.u32(pixels.size());
    reply.bytes(pixels);
}

}  // namespace skl
