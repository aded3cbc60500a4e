#include "runtime/graphics/shader.h"

#include <algorithm>

#include "runtime/base/colour.h"
#include "runtime/base/shader_blob.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/lights.h"
#include "runtime/graphics/native_shader.h"
#include "runtime/graphics/transforms.h"

namespace skl {
namespace {

constexpr uint32_t kHasTailBit = 0x80000000;
constexpr size_t kForeignSourceBytes = 6 * sizeof(uint32_t);  // offsets of sources for other platforms
constexpr size_t kMaxVectorValues = 4;

struct ShaderTable {
    std::vector<std::unique_ptr<CShader>> shaders;
    CShader* requested = nullptr;
    CShader* current = nullptr;
} g_shaders;

void fail(CShader& shader, ShaderStage stage, std::string_view text) {
    shader.error = text;
    shader.error_stage = stage;
}

void find_builtin_uniforms(CShader& shader) {
    const auto find = [&](const char* name) { return Shader_GetUniform(shader, name); };
    shader.base_texture_stage = Shader_GetSamplerIndex(shader, "sk_BaseTexture");
    shader.builtin = {.matrices = find("sk_Matrices"),
                      .light_directions = find("sk_Lights_Direction"),
                      .light_positions = find("sk_Lights_PosRange"),
                      .light_colours = find("sk_Lights_Colour"),
                      .ambient_colour = find("sk_AmbientColour"),
                      .lighting_enabled = find("sk_LightingEnabled")};
}

void Shader_CreateNative(CShader& shader, const DataReader& vertex, const DataReader& pixel) {
    const auto blob = [](const DataReader& start) { return start.all().subspan(start.position()); };
    auto native =
        std::make_unique<NativeShader>(blob(vertex), blob(pixel), shader.kind == shader_blob::kRowMajorKind);
    if (const auto refused = native->CreateDeviceObjects()) {
        return fail(shader, *refused,
                    refused == ShaderStage::Vertex ? "Vertex shader not compatible with this device"
                                                   : "Pixel shader not compatible with this device");
    }
    shader.native = std::move(native);
    find_builtin_uniforms(shader);
}

// What follows the programs in an entry is for other platforms.
void read_shader(CShader& shader, DataReader entry) {
    shader.name = entry.text();
    shader.kind = static_cast<int>(entry.u32() & ~kHasTailBit);
    entry.skip(kForeignSourceBytes);
    std::optional<DataReader> vertex = entry.optional_record();
    std::optional<DataReader> pixel = entry.optional_record();
    if (vertex && pixel) return Shader_CreateNative(shader, *vertex, *pixel);

    // A program that stands alone is the compiler's message about that stage.
    if (vertex) return fail(shader, ShaderStage::Vertex, vertex->c_string());
    if (pixel) return fail(shader, ShaderStage::Pixel, pixel->c_string());
    g_DebugConsole.Output("Invalid shader (is it marked as incompatible type for this target?) \"%s\":\n",
                          shader.name.c_str());
    fail(shader, ShaderStage::Vertex, "Invalid shader");
}

void Shader_ReportCompileError(const CShader& shader) {
    const char* stage = shader.error_stage == ShaderStage::Vertex ? "Vertex" : "Fragment";
    Error_RaiseWithHeading(
        format("FATAL ERROR in %s Shader compilation\n\nShaderName: %s\n\n", stage, shader.name.c_str()),
        *shader.error);
}

template <typename Value>
bool set_uniform(int uniform, std::span<const Value> values) {
    const ByteView bytes{reinterpret_cast<const uint8_t*>(values.data()), values.size_bytes()};
    return g_shaders.current && g_shaders.current->native &&
           g_shaders.current->native->SetUniformData(uniform, bytes);
}

void upload_builtin_uniforms(const CShader& shader) {
    const LightTable& lights = Light_Table();
    std::array<Vector4, kLightCount> directions, positions, colours;
    for (int i = 0; i < kLightCount; ++i) {
        const Light& light = lights.lights[i];
        directions[i] = light.towards_light;
        positions[i] = light.position_range;
        colours[i] = Colour_ToChannels(light.enabled ? light.colour : 0);
    }
    Shader_SetUniformMatrices(shader.builtin.matrices, Graphics_GetMatrices());
    Shader_SetUniformFloats(shader.builtin.ambient_colour, Colour_ToChannels(lights.ambient_or_white()));
    set_uniform<Vector4>(shader.builtin.light_directions, directions);
    set_uniform<Vector4>(shader.builtin.light_colours, colours);
    set_uniform<Vector4>(shader.builtin.light_positions, positions);
    Shader_SetUniformInts(shader.builtin.lighting_enabled, std::array<int32_t, 1>{lights.lighting});
}

}  // namespace

CShader::CShader() = default;
CShader::~CShader() = default;

void Shader_LoadChunk(Chunk chunk) {
    Shader_FreeAll();
    for (const std::optional<DataReader>& entry : chunk.body.sparse_list()) {
        if (!entry) continue;
        auto shader = std::make_unique<CShader>();
        shader->index = Shader_Count();
        read_shader(*shader, *entry);
        g_shaders.shaders.push_back(std::move(shader));
    }
}

void Shader_FreeAll() {
    VertexBuilder_Flush();
    g_shaders = {};
}

int Shader_Count() { return static_cast<int>(g_shaders.shaders.size()); }

CShader* Shader_GetByIndex(int index) {
    return index >= 0 && index < Shader_Count() ? g_shaders.shaders[index].get() : nullptr;
}

int Shader_FindByName(std::string_view name) {
    for (const auto& shader : g_shaders.shaders) {
        if (shader->name == name) return shader->index;
    }
    return kNoShader;
}

const char* Shader_GetName(int index) {
    const CShader* shader = Shader_GetByIndex(index);
    return shader ? shader->name.c_str() : "<undefined>";
}

int Shader_GetUniform(const CShader& shader, std::string_view name) {
    return shader.native ? shader.native->FindUniform(name) : kNoUniform;
}

int Shader_GetSamplerIndex(const CShader& shader, std::string_view name) {
    return shader.native ? shader.native->FindSampler(name) : -1;
}

CShader* Shader_Requested() { return g_shaders.requested; }
CShader* Shader_Current() { return g_shaders.current; }

int Shader_BaseTextureStage() {
    return g_shaders.current && g_shaders.current->native ? g_shaders.current->base_texture_stage : 0;
}

void Shader_SetPending(CShader* shader) { g_shaders.requested = shader; }

void Shader_ApplyPending() {
    VertexBuilder_Flush();
    g_shaders.current = g_shaders.requested;
    if (!g_shaders.current) return;
    if (g_shaders.current->error) return Shader_ReportCompileError(*g_shaders.current);
    upload_builtin_uniforms(*g_shaders.current);
}

void Shader_Select(CShader* shader) {
    Shader_SetPending(shader);
    if (shader != g_shaders.current) Shader_ApplyPending();
}

void Shader_Set(int index) {
    if (index != kNoShader && !Shader_Exists(index)) return Error_Raise("Illegal shader handle");
    Shader_Select(Shader_GetByIndex(index));
}

void Shader_Reset() {
    VertexBuilder_Flush();
    Shader_Select(nullptr);
}

void Shader_PrepareForUniforms() {
    VertexBuilder_Flush();
    Shader_Select(g_shaders.requested);
}

bool Shader_SetUniformInts(int uniform, std::span<const int32_t> values) {
    return set_uniform(uniform, values.first(std::min(values.size(), kMaxVectorValues)));
}

bool Shader_SetUniformFloats(int uniform, std::span<const float> values) {
    return set_uniform(uniform, values.first(std::min(values.size(), kMaxVectorValues)));
}

bool Shader_SetUniformArray(int uniform, std::span<const int32_t> values) {
    return set_uniform(uniform, values);
}
bool Shader_SetUniformArray(int uniform, std::span<const float> values) {
    return set_uniform(uniform, values);
}

bool Shader_SetUniformMatrices(int uniform, std::span<const Matrix> matrices) {
    return set_uniform(uniform, matrices);
}

void NativeShader_ReleaseAll() {
    for (const auto& shader : g_shaders.shaders) {
        if (shader->native) shader->native->ReleaseDeviceObjects();
    }
}

void NativeShader_RecreateAll() {
    for (const auto& shader : g_shaders.shaders) {
        if (shader->native) shader->native->CreateDeviceObjects();
    }
}

}  // namespace skl
