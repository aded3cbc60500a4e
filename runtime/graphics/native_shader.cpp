#include "runtime/graphics/native_shader.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/base/shader_blob.h"
#include "runtime/core/reports/console.h"
#include "runtime/graphics/device.h"

namespace skl {
namespace {

using namespace shader_blob;

constexpr size_t kMatrixBytes = 64;
constexpr size_t kMaxConstantBytes = 4096 * kRegisterBytes;

template <typename Record>
std::vector<Record> read_table(ByteView blob, uint32_t offset, uint32_t count) {
    std::vector<Record> records;
    if (count == 0) return records;
    ByteReader reader(blob, offset);
    while (records.size() < count) records.push_back(reader.read<Record>());
    return records;
}

// Compilers decorate names.
bool is_named(std::string_view stored, std::string_view name, std::string_view decoration) {
    return stored == name || (stored.starts_with(decoration) && stored.substr(decoration.size()) == name);
}

// Each element of an array of scalars or short vectors starts a register of its own.
bool write_spread(const ShaderUniform& uniform, ByteView data, uint8_t* out) {
    const size_t element = uniform.columns * sizeof(float);
    const size_t whole = data.size() / element;
    if (whole == 0 || kRegisterBytes * (whole - 1) + element > uniform.size) {
        g_ReleaseConsole.Output("Trying to set too %s data for shader uniform %s...\n",
                                whole == 0 ? "little" : "much", uniform.name.c_str());
        return false;
    }
    for (size_t from = 0, to = 0; from < data.size() && to < uniform.size;
         from += element, to += kRegisterBytes)
        std::copy_n(&data[from], std::min({element, data.size() - from, uniform.size - to}), out + to);
    return true;
}

void write_transposed(ByteView data, uint8_t* out) {
    for (size_t at = 0; at + kMatrixBytes <= data.size(); at += kMatrixBytes) {
        for (size_t i = 0; i < 16; ++i)
            std::copy_n(&data[at + i * sizeof(float)], sizeof(float),
                        out + at + (i % 4 * 4 + i / 4) * sizeof(float));
    }
}

}  // namespace

NativeShader::NativeShader(ByteView vertex_blob, ByteView pixel_blob, bool row_major) {
    description_.row_major = row_major;
    ReadStage(vertex_blob, ShaderStage::Vertex);
    ReadStage(pixel_blob, ShaderStage::Pixel);
    CheckUniforms();
}

void NativeShader::ReadStage(ByteView blob, ShaderStage stage) {
    const auto text = [&](uint32_t offset) { return std::string(ByteReader(blob, offset).c_string()); };
    const auto header = ByteReader(blob).read<Header>();
    GpuStageDesc& desc = stage == ShaderStage::Vertex ? description_.vertex : description_.pixel;
    desc.source = as_text(ByteReader(blob, header.source).bytes(header.source_size));

    for (const auto& u : read_table<UniformRecord>(blob, header.uniforms, header.uniform_count)) {
        uniforms_.push_back({text(u.name), buffers_.size() + u.buffer, u.offset, u.size, u.type, u.columns,
                             u.rows, u.elements});
    }
    if (header.buffer_count > kConstantSlots) throw ReadError("a shader has too many constant buffers");
    for (const auto& buffer : read_table<BufferRecord>(blob, header.buffers, header.buffer_count)) {
        if (buffer.slot >= kConstantSlots || buffer.size > kMaxConstantBytes)
            throw ReadError("a shader's constant buffer has an impossible slot or size");
        desc.constant_buffers.push_back({text(buffer.name), static_cast<int>(buffer.slot)});
        buffers_.push_back({stage, static_cast<int>(buffer.slot), Bytes(buffer.size)});
    }
    for (const auto& sampler : read_table<SamplerRecord>(blob, header.samplers, header.sampler_count))
        desc.samplers.push_back({text(sampler.name), static_cast<int>(sampler.stage)});
    if (stage == ShaderStage::Pixel) return;

    std::vector<ShaderInput> inputs;
    for (const auto& input : read_table<InputRecord>(blob, header.inputs, header.input_count)) {
        const std::string semantic = text(input.semantic);
        description_.inputs.push_back(semantic + std::to_string(input.index));
        inputs.push_back({VertexUsage_FromSemantic(semantic), to_int(input.index)});
    }
    layouts_ = InputLayouts(std::move(inputs));
}

void NativeShader::CheckUniforms() {
    std::erase_if(uniforms_, [&](const ShaderUniform& uniform) { return uniform.buffer >= buffers_.size(); });
    for (const ShaderUniform& uniform : uniforms_) {
        if (uniform.offset + uniform.size > buffers_[uniform.buffer].data.size())
            throw ReadError("the shader uniform " + uniform.name + " lies outside its constant buffer");
    }
}

std::optional<ShaderStage> NativeShader::CreateDeviceObjects() {
    if (!Graphics_Device()) return ShaderStage::Vertex;
    GpuProgramResult made = Graphics_Device()->create_program(description_);
    if (!made.program) {
        g_DebugConsole.Output("%s\n", made.log.c_str());
        return made.refused;
    }
    program_ = std::move(made.program);
    for (ConstantBuffer& buffer : buffers_) {
        buffer.device = Graphics_CreateBuffer(buffer.data.size());
        buffer.dirty = true;
    }
    return {};
}

void NativeShader::ReleaseDeviceObjects() {
    program_.reset();
    for (ConstantBuffer& buffer : buffers_) buffer.device.reset();
}

int NativeShader::FindUniform(std::string_view name) const {
    for (size_t i = 0; i < uniforms_.size(); ++i) {
        if (is_named(uniforms_[i].name, name, "_")) return static_cast<int>(i);
    }
    return -1;
}

int NativeShader::FindSampler(std::string_view name) const {
    for (const GpuStageDesc* stage : {&description_.vertex, &description_.pixel}) {
        for (const GpuBinding& sampler : stage->samplers) {
            if (is_named(sampler.name, name, "sampler__")) return sampler.slot;
        }
    }
    return -1;
}

bool NativeShader::SetUniformData(int index, ByteView data) {
    if (static_cast<size_t>(index) >= uniforms_.size()) return false;
    const ShaderUniform& uniform = uniforms_[index];
    ConstantBuffer& buffer = buffers_[uniform.buffer];
    uint8_t* out = buffer.data.data() + uniform.offset;
    if (uniform.elements > 0 && uniform.rows == 1 && uniform.columns > 0 && uniform.columns < 4) {
        buffer.dirty |= write_spread(uniform, data, out);
        return true;
    }
    data = data.first(std::min(data.size(), uniform.size));
    if (description_.row_major && uniform.columns == 4 && uniform.rows == 4 && uniform.type == kFloatType)
        write_transposed(data, out);
    else
        std::copy(data.begin(), data.end(), out);
    buffer.dirty = true;
    return true;
}

BoundShader NativeShader::Bind(GpuDevice& device, const VertexFormat& format) {
    for (ConstantBuffer& buffer : buffers_) {
        if (!buffer.device) continue;
        if (buffer.dirty) buffer.device->write(buffer.data);
        buffer.dirty = false;
        device.bind_constants(buffer.stage, buffer.slot, *buffer.device);
    }
    return {program_.get(), layouts_.GetForFormat(format)};
}

}  // namespace skl
