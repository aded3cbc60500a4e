// The layout of one stage of a shader in the data file, which both the runtime and the packer know. Offsets
// count from the start of the header.
#pragma once

#include <cstdint>

namespace skl::shader_blob {

inline constexpr uint32_t kRegisterBytes = 16;

// Of a uniform's values.
inline constexpr uint32_t kIntType = 4;
inline constexpr uint32_t kFloatType = 5;

// A shader of this kind stores its matrices row by row.
inline constexpr int kRowMajorKind = 1;

struct Header {
    uint32_t version;
    uint32_t buffer_count, uniform_count, sampler_count, texture_count, input_count, source_size;
    uint32_t buffers, uniforms, samplers, textures, inputs, source;
};

struct BufferRecord {
    uint32_t name, slot, unused[2], size;
};

// `elements` is 0 unless the uniform is an array.
struct UniformRecord {
    uint32_t name, buffer, offset, size, type, columns, rows, elements;
};

struct SamplerRecord {
    uint32_t name, stage, unused;
};

struct InputRecord {
    uint32_t semantic, index, unused[3];
};

}  // namespace skl::shader_blob
