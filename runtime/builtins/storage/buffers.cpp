// The built-ins of byte buffers. Those that reach surfaces and vertex buffers are in buffer_graphics.cpp.
#include "runtime/builtins/builtins.h"
#include "runtime/storage/buffer/async_groups.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

IBuffer* buffer_of(const Args& args) { return Buffer_Require(args.int32(0)); }
BufferType type_of(const Args& args, int i) { return static_cast<BufferType>(args.int32(i)); }

// For the built-ins that accept any value, and never raise for one that names no buffer.
const IBuffer* buffer_if_any(const Args& args) {
    return args[0].is_number() || args[0].is_string() ? Buffer_Get(args.int32(0)) : nullptr;
}

template <typename Transform>
int transformed_copy(const Args& args, Transform transform) {
    const IBuffer* source = Buffer_Get(args.int32(0));
    if (!source) {
        Error_Raise("Error in %s(): Illegal Buffer Index", args.function());
        return -1;
    }
    const std::optional<Bytes> bytes = transform(*source);
    return bytes && !bytes->empty() ? Buffer_CreateFromMemory(*bytes, source->kind(), source->alignment())
                                    : -1;
}

}  // namespace

SKL_BUILTIN(buffer_create, 3) {
    result = -1;
    const int size = args.int32(0);
    const int alignment = args.int32(2);
    if (size < 0) return Error_Raise("buffer_create: Illegal size %d", size);
    if (!Buffer_IsValidAlignment(alignment))
        return Error_Raise("buffer_create: Illegal alignment size %d", alignment);
    result = Buffer_Create(size, static_cast<BufferKind>(args.int32(1)), alignment);
}

SKL_BUILTIN(buffer_delete, 1) {
    const IBuffer* buffer = Buffer_Get(args.int32(0));
    if (buffer && buffer->references > 0) {
        return Error_Raise("Cannot delete buffer, it's in use by %d others", buffer->references);
    }
    Buffer_Free(args.int32(0));
}

SKL_BUILTIN(buffer_exists, 1) { result = RValue::boolean(buffer_if_any(args) != nullptr); }
SKL_BUILTIN(buffer_get_type, 1) {
    const IBuffer* buffer = buffer_if_any(args);
    result = buffer ? static_cast<int>(buffer->kind()) : -1;
}
SKL_BUILTIN(buffer_get_alignment, 1) {
    const IBuffer* buffer = buffer_if_any(args);
    result = buffer ? buffer->alignment() : -1;
}
SKL_BUILTIN(buffer_get_size, 1) {
    const IBuffer* buffer = buffer_of(args);
    result = buffer ? buffer->size() : -1;
}
SKL_BUILTIN(buffer_get_address, 1) {
    if (IBuffer* buffer = buffer_of(args)) result = RValue::pointer(buffer->data());
}
SKL_BUILTIN(buffer_resize, 2) {
    if (IBuffer* buffer = buffer_of(args)) buffer->Resize(args.int32(1));
}
SKL_BUILTIN(buffer_set_used_size, 2) {
    IBuffer* buffer = buffer_of(args);
    if (!buffer) return;
    const int size = args.int32(1);
    if (size < 0) return Error_Raise("Illegal size passed to buffer_set_used_size %d", size);
    buffer->MarkUsed(size);
}
SKL_BUILTIN(buffer_sizeof, 1) { result = Buffer_TypeSize(type_of(args, 0)); }

SKL_BUILTIN(buffer_write, 3) {
    IBuffer* buffer = buffer_of(args);
    result = buffer ? static_cast<int>(buffer->Write(type_of(args, 1), args[2])) : -1;
}
SKL_BUILTIN(buffer_read, 2) {
    result = 0;
    IBuffer* buffer = buffer_of(args);
    if (buffer && buffer->Read(type_of(args, 1), result) == BufferStatus::OutOfBounds) {
        Error_Raise("Attempting to read from outside the buffer, returning 0");
    }
}
SKL_BUILTIN(buffer_peek, 3) {
    if (const IBuffer* buffer = buffer_of(args)) result = buffer->Peek(args.int32(1), type_of(args, 2));
}
SKL_BUILTIN(buffer_poke, 4) {
    if (IBuffer* buffer = buffer_of(args)) buffer->Poke(args.int32(1), type_of(args, 2), args[3]);
}
SKL_BUILTIN(buffer_seek, 3) {
    IBuffer* buffer = buffer_of(args);
    result = buffer ? buffer->Seek(static_cast<SeekBase>(args.int32(1)), args.int32(2)) : -1;
}
SKL_BUILTIN(buffer_tell, 1) {
    const IBuffer* buffer = buffer_of(args);
    result = buffer ? buffer->position() : -1;
}
SKL_BUILTIN(buffer_fill, 5) {
    if (IBuffer* buffer = buffer_of(args))
        buffer->Fill(args.int32(1), args.int32(4), type_of(args, 2), args[3]);
}

SKL_BUILTIN(buffer_copy, 5) {
    const IBuffer* source = Buffer_Get(args.int32(0));
    IBuffer* destination = Buffer_Get(args.int32(3));
    if (!source) return Error_Raise("Illegal Source Buffer Index %d", args.int32(0));
    if (!destination) return Error_Raise("Illegal Destination Buffer Index %d", args.int32(3));
    if (source == destination) return Error_Raise("Source and Destination buffers can't be the same");
    source->CopyTo(args.int32(1), args.int32(2), *destination, args.int32(4));
}

SKL_BUILTIN(buffer_save, 2) {
    const IBuffer* buffer = buffer_of(args);
    result = buffer && buffer->SaveToFile(args.string(1)) ? 0 : -1;
}
SKL_BUILTIN(buffer_save_ext, 4) {
    if (const IBuffer* buffer = buffer_of(args))
        buffer->SaveToFile(args.string(1), args.int32(2), args.int32(3));
}
SKL_BUILTIN(buffer_load, 1) {
    const std::string name = args.string(0);
    IBuffer buffer;
    const bool loaded = buffer.LoadFromFile(name);
    if (!loaded)
        g_DebugConsole.Output("ERROR!!! :: Failed to open file: %s for buffer_load()\n", name.c_str());
    result = loaded ? Buffer_Add(std::move(buffer)) : -1;
}
SKL_BUILTIN(buffer_load_ext, 3) {
    if (IBuffer* buffer = buffer_of(args))
        buffer->LoadFromFile(args.string(1), 0, IBuffer::kAll, args.int32(2));
}
SKL_BUILTIN(buffer_load_partial, 5) {
    if (IBuffer* buffer = buffer_of(args))
        buffer->LoadFromFile(args.string(1), args.int32(2), args.int32(3), args.int32(4));
}

SKL_BUILTIN(buffer_md5, 3) {
    const IBuffer* buffer = buffer_of(args);
    if (buffer && buffer->size() > 0) result = buffer->Md5(args.int32(1), args.int32(2));
}
SKL_BUILTIN(buffer_sha1, 3) {
    if (const IBuffer* buffer = buffer_of(args)) result = buffer->Sha1(args.int32(1), args.int32(2));
}
SKL_BUILTIN(buffer_crc32, 3) {
    if (const IBuffer* buffer = buffer_of(args)) result = buffer->Crc32(args.int32(1), args.int32(2));
}

SKL_BUILTIN(buffer_base64_encode, 3) {
    if (const IBuffer* buffer = buffer_of(args)) result = buffer->Base64Encode(args.int32(1), args.int32(2));
}
SKL_BUILTIN(buffer_base64_decode, 1) {
    IBuffer buffer;
    result = buffer.Base64Decode(args.string(0), 0) ? Buffer_Add(std::move(buffer)) : -1;
}
SKL_BUILTIN(buffer_base64_decode_ext, 3) {
    if (IBuffer* buffer = buffer_of(args)) buffer->Base64Decode(args.string(1), args.int32(2));
}

SKL_BUILTIN(buffer_compress, 3) {
    result = transformed_copy(
        args, [&](const IBuffer& source) { return source.Compress(args.int32(1), args.int32(2)); });
}
SKL_BUILTIN(buffer_decompress, 1) {
    result = transformed_copy(args, [](const IBuffer& source) { return source.Decompress(); });
}

SKL_BUILTIN(buffer_async_group_begin, 1) { Buffer_AsyncGroupBegin(args.string(0)); }
SKL_BUILTIN(buffer_async_group_option, 2) { result = Buffer_AsyncGroupOption(args.string(0), args[1]); }
SKL_BUILTIN(buffer_async_group_end, 0) { result = Buffer_AsyncGroupEnd(); }
SKL_BUILTIN(buffer_save_async, 4) {
    result = Buffer_SaveAsync(args.int32(0), args.string(1), args.int32(2), args.int32(3));
}
SKL_BUILTIN(buffer_load_async, 4) {
    result = Buffer_LoadAsync(args.int32(0), args.string(1), args.int32(2), args.int32(3));
}

}  // namespace skl
