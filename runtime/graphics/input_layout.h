// Matches the inputs of a vertex shader with the elements of vertex formats.
#pragma once

#include <unordered_map>

#include "runtime/graphics/vertex_format.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

struct ShaderInput {
    VertexUsage usage;
    int index = 0;  // among the elements of that usage
};

// One attribute for each input.
using InputLayout = std::vector<GpuAttribute>;

class InputLayouts {
public:
    explicit InputLayouts(std::vector<ShaderInput> inputs = {}) : inputs_(std::move(inputs)) {}

    // Null when the format lacks an input. A mismatch is reported only the first time.
    const InputLayout* GetForFormat(const VertexFormat& format);

private:
    InputLayout Match(const VertexFormat& format) const;

    std::vector<ShaderInput> inputs_;
    std::unordered_map<int, InputLayout> by_format_;  // empty for a mismatch
};

// What a draw call needs of a shader. Either is null when it cannot be had.
struct BoundShader {
    const GpuProgram* program = nullptr;
    const InputLayout* layout = nullptr;
};

}  // namespace skl
