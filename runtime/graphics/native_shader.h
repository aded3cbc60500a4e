// The device's side of a game shader: its two stages as the data file describes them, and the constant
// buffers that keep its uniforms' values.
#pragma once

#include "runtime/graphics/input_layout.h"

namespace skl {

struct ShaderUniform {
    std::string name;
    size_t buffer;
    size_t offset;
    size_t size;
    uint32_t type, columns, rows, elements;
};

class NativeShader {
public:
    // Each blob reaches to the end of the data file. Throws ReadError.
    NativeShader(ByteView vertex_blob, ByteView pixel_blob, bool row_major);

    // Gives the stage that the device refused, if any.
    std::optional<ShaderStage> CreateDeviceObjects();
    void ReleaseDeviceObjects();

    // Both give -1 for none. The vertex stage is searched first.
    int FindUniform(std::string_view name) const;
    int FindSampler(std::string_view name) const;

    // False for a uniform that does not exist.
    bool SetUniformData(int uniform, ByteView data);

    // Sends the constants that changed.
    BoundShader Bind(GpuDevice& device, const VertexFormat& format);

private:
    struct ConstantBuffer {
        ShaderStage stage;
        int slot;
        Bytes data;
        std::unique_ptr<GpuBuffer> device = nullptr;
        bool dirty = true;
    };

    void ReadStage(ByteView blob, ShaderStage stage);
    void CheckUniforms();

    GpuProgramDesc description_;
    std::vector<ConstantBuffer> buffers_;
    std::vector<ShaderUniform> uniforms_;
    InputLayouts layouts_;
    std::unique_ptr<GpuProgram> program_;
};

}  // namespace skl
