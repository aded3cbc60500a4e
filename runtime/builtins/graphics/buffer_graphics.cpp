// The built-ins that move bytes between buffers and surfaces, and from vertex buffers into buffers.
#include "runtime/builtins/builtins.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/graphics/vertex_buffer.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

struct SurfacePixels {
    PlatformTexture* texture;
    PixelRect area;
};

std::optional<SurfacePixels> pixels_of(int id) {
    if (const SurfaceRecord* surface = GR_Surface_Get(id)) {
        return SurfacePixels{GR_Texture_GetPlatformTexture(surface->texture),
                             {0, 0, surface->width, surface->height}};
    }
    Error_Raise("surface does not exist %d", id);
    return std::nullopt;
}

std::nullopt_t refuse(const Args& args, const std::string& reason) {
    Error_Raise("%s: %s", args.function(), reason.c_str());
    return std::nullopt;
}

// The vertex buffer of argument 0, if its vertices can be read. `verb` words the complaints.
std::optional<const VertexBuffer*> readable_vertices(const Args& args, const char* missing,
                                                     const char* verb) {
    args.resolve_structs();
    const VertexBuffer* source = VertexBuffer_Get(args.int32(0));
    if (!source) return refuse(args, missing);
    if (source->frozen) return refuse(args, format("Can't %s from frozen vertex buffer.", verb));
    if (source->vertex_count == 0 || source->contents_format == kNoVertexFormat) {
        return refuse(args, format("Can't %s from empty vertex buffer.", verb));
    }
    return source;
}

std::optional<ByteView> vertex_bytes(const Args& args, const VertexBuffer& source, int first, int count) {
    if (count <= 0) return refuse(args, "Specified number of verts invalid.");
    if (first < 0 || first >= source.vertex_count)
        return refuse(args, "Specified start vertex out of range.");
    const VertexFormat* layout = VertexFormat_Get(source.contents_format);
    const size_t stride = layout ? layout->size : 0;
    if (!layout || source.vertex_count * stride > source.data.size())
        return refuse(args, "vertex format is invalid.");
    return ByteView(source.data)
        .subspan(first * stride, std::min(count, source.vertex_count - first) * stride);
}

std::optional<int> create_from_vertices(const Args& args, int first, int count) {
    const auto source = readable_vertices(args, "Specified vertex buffer doesn't exist.", "create buffer");
    if (!source) return std::nullopt;
    if (!Buffer_IsValidAlignment(args.int32(2))) return refuse(args, "Illegal alignment size");
    const std::optional<ByteView> bytes = vertex_bytes(args, **source, first, count);
    if (!bytes) return std::nullopt;
    const int index =
        Buffer_Create(static_cast<int>(bytes->size()), static_cast<BufferKind>(args.int32(1)), args.int32(2));
    if (index < 0) return refuse(args, "Error occurred created buffer");
    Buffer_CopyFromMemory(*Buffer_Get(index), *bytes, 0, IBuffer::kAll, 0);
    return index;
}

}  // namespace

SKL_BUILTIN(buffer_get_surface, 3) {
    args.resolve_structs();
    IBuffer* buffer = Buffer_Require(args.int32(0));
    const std::optional<SurfacePixels> surface = buffer ? pixels_of(args.int32(1)) : std::nullopt;
    if (!surface) return;
    buffer->Seek(SeekBase::Start, args.int32(2));
    const Bytes pixels = GR_Texture_ReadPixels(surface->texture, surface->area);
    // Row by row: a buffer that cannot grow takes the rows that fit.
    for (size_t start = 0; start < pixels.size(); start += pixels.size() / surface->area.height) {
        buffer->WriteBytes(ByteView(pixels).subspan(start, pixels.size() / surface->area.height));
    }
}

SKL_BUILTIN(buffer_set_surface, 3) {
    args.resolve_structs();
    const IBuffer* buffer = Buffer_Require(args.int32(0));
    const std::optional<SurfacePixels> surface = buffer ? pixels_of(args.int32(1)) : std::nullopt;
    const int offset = args.int32(2);
    if (!surface || offset < 0 || offset > buffer->size()) return;
    GR_Texture_WritePixels(buffer->bytes().subspan(offset), surface->texture, surface->area);
}

SKL_BUILTIN(buffer_create_from_vertex_buffer, 3) {
    result = create_from_vertices(args, 0, INT32_MAX).value_or(-1);
}

SKL_BUILTIN(buffer_create_from_vertex_buffer_ext, 5) {
    result = create_from_vertices(args, args.int32(3), args.int32(4)).value_or(-1);
}

SKL_BUILTIN(buffer_copy_from_vertex_buffer, 5) {
    const auto source = readable_vertices(args, "Illegal Vertex Buffer Index", "copy");
    const std::optional<ByteView> bytes =
        source ? vertex_bytes(args, **source, args.int32(1), args.int32(2)) : std::nullopt;
    if (!bytes) return;
    IBuffer* destination = Buffer_Get(args.int32(3));
    if (!destination) return Error_Raise("%s: Illegal Destination Buffer Index", args.function());
    Buffer_CopyFromMemory(*destination, *bytes, 0, IBuffer::kAll, args.int32(4));
}

}  // namespace skl
