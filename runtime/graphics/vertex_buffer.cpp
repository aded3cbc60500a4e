#include "runtime/graphics/vertex_buffer.h"

#include <algorithm>

#include "runtime/base/slots.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/graphics/shader.h"

namespace skl {
namespace {

constexpr size_t kMaxBufferBytes = INT32_MAX;

// A strip or a fan must stay below both.
constexpr size_t kMaxStripVertices = 16384;
constexpr size_t kMaxStripBytes = 0x90000;

struct BufferTable {
    DeletableSlots<VertexBuffer> buffers;
    bool validating = true;
} g_buffers;

void misuse(const char* message) {
    if (g_buffers.validating) Error_Raise("%s", message);
}

VertexBuffer* unfrozen(int id) {
    VertexBuffer* buffer = VertexBuffer_Get(id);
    return buffer && !buffer->frozen ? buffer : nullptr;
}

bool set_capacity(VertexBuffer& buffer, size_t bytes) {
    if (bytes > kMaxBufferBytes) return false;
    try {
        buffer.data.resize(bytes);
    } catch (const std::bad_alloc&) {
        return false;
    }
    buffer.capacity = bytes;
    return true;
}

void set_contents(VertexBuffer& buffer, const VertexFormat& format, size_t bytes) {
    buffer.used = bytes;
    buffer.vertex_count = format.size > 0 ? static_cast<int>(bytes / format.size) : 0;
    buffer.contents_format = format.id;
}

bool make_room(VertexBuffer& buffer, size_t bytes) {
    if (buffer.used + bytes <= buffer.capacity) return true;
    if (set_capacity(buffer, buffer.capacity + buffer.capacity / 2 + bytes)) return true;
    Error_Raise("VERTEX BUILDER: out of memory");
    return false;
}

const VertexElement* find_element(const VertexFormat& format, const VertexWriter& writer, uint32_t written) {
    bool any_match = false;
    for (const VertexElement& element : format.elements) {
        if (element.type != writer.type || element.usage != writer.usage.value_or(element.usage)) continue;
        if (!(written & element.bit)) return &element;
        any_match = true;
    }
    misuse(any_match ? "VERTEX BUILDER: element already written, must write the whole vertex first\n\n"
                     : "VERTEX BUILDER: Vertex format does not contain selected type.\n\n");
    return nullptr;
}

void warn_of_skipped(uint32_t skipped, const VertexWriter& writer) {
    for (int left = std::popcount(skipped); left > 0; --left) {
        g_ReleaseConsole.Output(
            "warning - %s - vertex buffer is being filled out of order, should be filled in same order as "
            "format "
            "declaration\n",
            writer.name);
    }
}

void write_validated(VertexBuffer& buffer, const VertexWriter& writer, const void* value) {
    VertexBuffer::Build& build = *buffer.build;
    const VertexFormat* format = VertexFormat_Get(build.format);
    if (!format) return misuse("VERTEX BUILDER: vertex format invalid\n\n");
    if (!make_room(buffer, build.stride)) return;
    const VertexElement* element = find_element(*format, writer, build.written);
    if (!element) return;
    if (writer.usage) warn_of_skipped((element->bit - 1) & ~build.written, writer);

    std::memcpy(&buffer.data[buffer.used + element->offset], value, ElementType_Size(writer.type));
    build.written |= element->bit;
    if (build.written != format->full_mask) return;
    build.written = 0;
    ++buffer.vertex_count;
    buffer.used += build.stride;
}

void append(VertexBuffer& buffer, const void* value, size_t size) {
    VertexBuffer::Build& build = *buffer.build;
    if (!make_room(buffer, std::max(build.stride, size))) return;
    std::memcpy(&buffer.data[buffer.used], value, size);
    buffer.used += size;
    if (++build.appended < build.element_count) return;
    build.appended = 0;
    ++buffer.vertex_count;
}

void submit_to_batch(const VertexBuffer& buffer, Primitive primitive, PlatformTexture* texture) {
    const VertexFormat* format = VertexFormat_Get(buffer.contents_format);
    if (!format) return Error_Raise("vertex_submit: vertex format invalid");
    if (!Shader_Current() && !format->HasPositionAndColour()) {
        return Error_Raise(
            "vertex_submit: vertex format not supported by fixed function emulation (at a minimum you need "
            "position and colour)");
    }
    if (format->size == 0) return;

    // During a rebuild the buffer's count is of another format's vertices.
    const size_t count =
        Primitive_WholeVertices(primitive, std::min<size_t>(buffer.vertex_count, buffer.used / format->size));
    const size_t bytes = count * format->size;
    if (!Primitive_IsList(primitive) && (count >= kMaxStripVertices || bytes >= kMaxStripBytes))
        return g_DebugConsole.Output("vertex_submit()::size exceeds maximum allowable size\n");
    void* room = VertexBuilder_AllocVerts(primitive, texture, format->id, static_cast<int>(count));
    std::copy_n(buffer.data.begin(), bytes, static_cast<uint8_t*>(room));
}

}  // namespace

int VertexBuffer_Create(size_t size) {
    auto buffer = std::make_unique<VertexBuffer>();
    if (!set_capacity(*buffer, size)) return -1;
    return put_in_free_slot(g_buffers.buffers, std::move(buffer));
}

int VertexBuffer_CreateFrom(const VertexFormat& format, ByteView vertices, size_t min_capacity) {
    const int id = VertexBuffer_Create(std::max(vertices.size(), min_capacity));
    if (VertexBuffer* buffer = VertexBuffer_Get(id)) {
        std::copy(vertices.begin(), vertices.end(), buffer->data.begin());
        set_contents(*buffer, format, vertices.size());
    }
    return id;
}

int VertexBuffer_CreateZeroed(const VertexFormat& format, int vertex_count) {
    const int id =
        vertex_count < 0 ? -1 : VertexBuffer_Create(static_cast<size_t>(vertex_count) * format.size);
    if (VertexBuffer* buffer = VertexBuffer_Get(id)) set_contents(*buffer, format, buffer->capacity);
    return id;
}

VertexBuffer* VertexBuffer_Get(int id) { return slot_at(g_buffers.buffers, id); }

void VertexBuffer_Delete(int id) {
    if (!VertexBuffer_Get(id)) return Error_Raise("vertex_delete_buffer: Invalid vertex buffer specified");
    g_buffers.buffers[id].reset();
}

void VertexBuffer_Begin(int id, int format_id) {
    VertexBuffer* buffer = unfrozen(id);
    if (!buffer) return Error_Raise("Illegal vertex buffer specified");
    const VertexFormat* format = VertexFormat_Get(format_id);
    if (!format) return Error_Raise("Illegal vertex format specified");
    buffer->used = 0;
    buffer->vertex_count = 0;
    buffer->build = {format->id, static_cast<size_t>(format->size), format->elements.size()};
}

void VertexBuffer_End(int id) {
    VertexBuffer* buffer = unfrozen(id);
    if (!buffer) return Error_Raise("Illegal vertex buffer specified.");
    if (buffer->build && buffer->build->written) return Error_Raise("Must finish writing vertex before end.");
    buffer->contents_format = buffer->build ? buffer->build->format : kNoVertexFormat;
    buffer->build.reset();
}

void VertexBuffer_Write(int id, const VertexWriter& writer, const void* value) {
    VertexBuffer* buffer = unfrozen(id);
    if (!buffer) return misuse("VERTEX BUILDER: Illegal vertex buffer specified.");
    if (!buffer->build) return misuse("VERTEX BUILDER: Must use vertex_begin() before writing to buffer");
    if (g_buffers.validating) return write_validated(*buffer, writer, value);
    append(*buffer, value, ElementType_Size(writer.type));
}

bool VertexBuffer_Freeze(int id) {
    VertexBuffer* buffer = unfrozen(id);
    if (!buffer || buffer->build) {
        misuse(buffer ? "vertex_freeze: must end the vertex builder first"
                      : "vertex_freeze: Illegal vertex buffer specified.");
        return false;
    }
    const ByteView vertices = ByteView(buffer->data).first(buffer->used);
    buffer->on_device = DeviceVertexBuffer_Create(buffer->contents_format, buffer->vertex_count, vertices);
    if (!buffer->on_device) return false;
    buffer->frozen = true;
    buffer->data = Bytes();
    return true;
}

void VertexBuffer_Submit(int id, Primitive primitive, PlatformTexture* texture) {
    const VertexBuffer* buffer = VertexBuffer_Get(id);
    if (!buffer) return misuse("vertex_submit: Illegal vertex buffer specified.");
    if (buffer->contents_format == kNoVertexFormat)
        return misuse("vertex_submit: Must finish with vertex_end() before submitting.");
    if (primitive < Primitive::PointList || primitive > Primitive::TriangleFan ||
        (buffer->frozen && !VertexBuilder_SupportsStaticDraw(primitive)))
        return misuse("vertex_submit: Primitive type error.");

    if (!buffer->frozen) return submit_to_batch(*buffer, primitive, texture);
    if (buffer->on_device) VertexBuilder_DrawBuffer(primitive, texture, *buffer->on_device);
}

void VertexBuffer_SetReleaseMode(bool validate) { g_buffers.validating = validate; }
bool VertexBuffer_IsValidating() { return g_buffers.validating; }

void VertexBuffer_ReleaseDeviceBuffers() {
    for (const auto& buffer : g_buffers.buffers) {
        if (buffer) buffer->on_device.reset();
    }
}

void VertexBuffer_FreeAll() { g_buffers = {}; }

}  // namespace skl
