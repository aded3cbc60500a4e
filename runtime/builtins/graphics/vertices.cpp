// The vertex_ built-ins: formats, and building and drawing vertex buffers.
#include <algorithm>

#include "runtime/builtins/graphics/gpu_arguments.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/graphics/vertex_buffer.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

using enum ElementType;

constexpr size_t kDefaultBufferBytes = 32768;
constexpr size_t kMinBufferBytes = 256;

bool has_count(const Args& args, int count, const char* name = nullptr) {
    if (args.count() != count) Error_Raise("%s: Illegal argument count", name ? name : args.function());
    return args.count() == count;
}

// For the built-ins that release mode speeds up.
bool passes_count(const Args& args, int count, const char* name = nullptr) {
    return !VertexBuffer_IsValidating() || has_count(args, count, name);
}

void write_floats(RValue& result, const Args& args, ElementType type, std::optional<VertexUsage> usage = {}) {
    const int count = ElementType_Size(type) / sizeof(float);
    result = 0;
    if (!passes_count(args, 1 + count, "VERTEX BUILDER")) return;
    std::array<float, 4> values{};
    for (int i = 0; i < count; ++i) values[i] = args.float32(1 + i);
    VertexBuffer_Write(args.int32(0), {args.function(), type, usage}, values.data());
}

void write_colour(const Args& args, const char* name, uint32_t packed) {
    VertexBuffer_Write(args.int32(0), {name, Colour, VertexUsage::Colour}, &packed);
}

struct Source {
    const IBuffer* bytes;
    const VertexFormat* format;
};

std::optional<Source> source_arguments(const Args& args, int count) {
    if (!has_count(args, count)) return {};
    args.resolve_structs();
    const Source source{Buffer_Get(args.int32(0)), VertexFormat_Get(args.int32(1))};
    if (source.bytes && source.format) return source;
    Error_Raise(
        source.bytes ? "%s: specified vertex format doesn't exist" : "%s: specified buffer doesn't exists",
        args.function());
    return {};
}

int created(const Args& args, int id) {
    if (id < 0) Error_Raise("%s: could not create vertex buffer", args.function());
    return id;
}

}  // namespace

SKL_BUILTIN(vertex_format_begin, 0) {
    result = -1;
    if (Builtin_Require(args.count() == 0, "vertex_format_begin(): Illegal argument count"))
        VertexFormat_Begin();
}

SKL_BUILTIN(vertex_format_end, 0) { result = VertexFormat_End(); }
SKL_BUILTIN(vertex_format_delete, 1) { VertexFormat_Delete(args.int32(0)); }
SKL_BUILTIN(vertex_format_add_position, 0) {
    VertexFormat_Add(Float2, VertexUsage::Position, args.function());
}
SKL_BUILTIN(vertex_format_add_position_3d, 0) {
    VertexFormat_Add(Float3, VertexUsage::Position, args.function());
}
SKL_BUILTIN(vertex_format_add_normal, 0) { VertexFormat_Add(Float3, VertexUsage::Normal, args.function()); }

SKL_BUILTIN(vertex_format_add_colour, 0) {
    VertexFormat_Add(Colour, VertexUsage::Colour, "vertex_format_add_colour");
}
SKL_BUILTIN_ALIAS(vertex_format_add_color, vertex_format_add_colour, 0);

SKL_BUILTIN(vertex_format_add_textcoord, 0) {
    VertexFormat_Add(Float2, VertexUsage::TexCoord, "vertex_format_add_textcoord");
}
SKL_BUILTIN_ALIAS(vertex_format_add_texcoord, vertex_format_add_textcoord, 0);

SKL_BUILTIN(vertex_format_add_custom, 2) {
    const ElementType type{args.int32(0)};
    const VertexUsage usage{args.int32(1)};
    if (type < Float1 || type > UByte4) return Error_Raise("vertex_format_add_custom(): illegal types");
    if (usage < VertexUsage::Position || usage > VertexUsage::Sample)
        return Error_Raise("vertex_format_add_custom(): illegal usage");
    VertexFormat_Add(type, usage, args.function());
}

SKL_BUILTIN(vertex_create_buffer, 0) {
    if (has_count(args, 0)) result = created(args, VertexBuffer_Create(kDefaultBufferBytes));
}

SKL_BUILTIN(vertex_create_buffer_ext, 1) {
    result = created(args, VertexBuffer_Create(std::max<size_t>(args.uint32(0), kMinBufferBytes)));
}

SKL_BUILTIN(vertex_create_buffer_from_buffer, 2) {
    result = -1;
    if (const auto source = source_arguments(args, 2))
        result = created(
            args, VertexBuffer_CreateFrom(*source->format, source->bytes->UsedBytes(), kMinBufferBytes));
}

SKL_BUILTIN(vertex_create_buffer_from_buffer_ext, 4) {
    result = -1;
    const auto source = source_arguments(args, 4);
    if (!source) return;
    const int offset = args.int32(2);
    const int id = created(args, VertexBuffer_CreateZeroed(*source->format, args.int32(3)));
    if (id < 0) return;
    Bytes& vertices = VertexBuffer_Get(id)->data;
    Buffer_CopyMemory(vertices, source->bytes->bytes(), offset, static_cast<int>(vertices.size()), 0, false,
                      source->bytes->kind() == BufferKind::Wrap);
    result = id;
}

SKL_BUILTIN(vertex_delete_buffer, 1) {
    result = -1;
    if (has_count(args, 1)) VertexBuffer_Delete(args.int32(0));
}

SKL_BUILTIN_GROUP(VertexBuilds) {
    Builtin_Bind<VertexBuffer_Begin>("vertex_begin");
    Builtin_Bind<VertexBuffer_End>("vertex_end");
}

SKL_BUILTIN(vertex_position, 3) { write_floats(result, args, Float2, VertexUsage::Position); }
SKL_BUILTIN(vertex_position_3d, 4) { write_floats(result, args, Float3, VertexUsage::Position); }
SKL_BUILTIN(vertex_texcoord, 3) { write_floats(result, args, Float2, VertexUsage::TexCoord); }
SKL_BUILTIN(vertex_normal, 4) { write_floats(result, args, Float3, VertexUsage::Normal); }
SKL_BUILTIN(vertex_float1, 2) { write_floats(result, args, Float1); }
SKL_BUILTIN(vertex_float2, 3) { write_floats(result, args, Float2); }
SKL_BUILTIN(vertex_float3, 4) { write_floats(result, args, Float3); }
SKL_BUILTIN(vertex_float4, 5) { write_floats(result, args, Float4); }

SKL_BUILTIN(vertex_colour, 3) {
    result = 0;
    if (passes_count(args, 3, "VERTEX BUILDER"))
        write_colour(args, "vertex_colour", Colour_WithAlpha(args.uint32(1), args.float32(2)));
}
SKL_BUILTIN_ALIAS(vertex_color, vertex_colour, 3);

SKL_BUILTIN(vertex_argb, 2) {
    result = 0;
    if (passes_count(args, 2, "VERTEX BUILDER")) write_colour(args, args.function(), args.uint32(1));
}

SKL_BUILTIN(vertex_ubyte4, 5) {
    result = 0;
    if (!passes_count(args, 5, "VERTEX BUILDER")) return;
    std::array<uint8_t, 4> bytes;
    for (int i = 0; i < 4; ++i) bytes[i] = static_cast<uint8_t>(args.uint32(1 + i));
    VertexBuffer_Write(args.int32(0), {args.function(), UByte4, {}}, bytes.data());
}

SKL_BUILTIN(vertex_submit, 3) {
    result = -1;
    if (!passes_count(args, 3)) return;
    const int buffer = args.int32(0);
    const Primitive primitive{args.int32(1)};
    const TextureSlot* slot = GR_Texture_Resolve(GR_Texture_FromValue(args.number_or_pointer(2)).slot);
    VertexBuffer_Submit(buffer, primitive, slot ? slot->texture : nullptr);
}

SKL_BUILTIN(vertex_freeze, 1) {
    result = passes_count(args, 1) && VertexBuffer_Freeze(args.int32(0)) ? 0 : -1;
}

SKL_BUILTIN(vertex_get_number, 1) {
    if (!has_count(args, 1)) return;
    const VertexBuffer* buffer = VertexBuffer_Get(args.int32(0));
    if (!buffer) return Error_Raise("vertex_get_number: specified vertex buffer doesn't exists");
    result = buffer->vertex_count;
}

SKL_BUILTIN(vertex_get_buffer_size, 1) {
    const VertexBuffer* buffer = VertexBuffer_Get(args.int32(0));
    if (!buffer) return Error_Raise("Vertex Buffer index is out of range");
    result = buffer->capacity;
}

}  // namespace skl
