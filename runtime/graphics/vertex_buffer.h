// The vertex buffers in which scripts build their own geometry. Misuse raises a script error.
#pragma once

#include "runtime/graphics/batcher.h"

namespace skl {

inline constexpr int kNoVertexFormat = -1;

struct VertexBuffer {
    Bytes data;  // given up by freezing
    size_t capacity = 0;
    size_t used = 0;
    int vertex_count = 0;
    int contents_format = kNoVertexFormat;  // of the last finished build
    bool frozen = false;
    std::optional<DeviceVertexBuffer> on_device;

    // Between VertexBuffer_Begin and VertexBuffer_End.
    struct Build {
        int format;
        size_t stride;
        size_t element_count;
        uint32_t written = 0;  // the bits of the current vertex's elements
        size_t appended = 0;   // their number, in release mode
    };
    std::optional<Build> build;
};

// These give the lowest free id, or -1 when there is no memory. The vertices become the finished contents.
int VertexBuffer_Create(size_t size);
int VertexBuffer_CreateFrom(const VertexFormat& format, ByteView vertices, size_t min_capacity = 0);
int VertexBuffer_CreateZeroed(const VertexFormat& format, int vertex_count);

// Null for an id that is not in use.
VertexBuffer* VertexBuffer_Get(int id);
void VertexBuffer_Delete(int id);

void VertexBuffer_Begin(int id, int format);
void VertexBuffer_End(int id);

// What one of the script's writing functions writes.
struct VertexWriter {
    const char* name;
    ElementType type;
    std::optional<VertexUsage> usage;  // without one, the next element of the type
};

// The value has the size of the writer's type.
void VertexBuffer_Write(int id, const VertexWriter& writer, const void* value);

// Moves the vertices to the device. False, with nothing changed, when that has no room.
bool VertexBuffer_Freeze(int id);

void VertexBuffer_Submit(int id, Primitive primitive, PlatformTexture* texture);

// Without validation, elements are appended in the order of the calls and misuse is ignored.
void VertexBuffer_SetReleaseMode(bool validate);
bool VertexBuffer_IsValidating();

// Frozen buffers draw nothing afterwards.
void VertexBuffer_ReleaseDeviceBuffers();
void VertexBuffer_FreeAll();

}  // namespace skl
