// The game's shaders: their table, which one is drawn with, and the setting of its uniforms.
#pragma once

#include <span>

#include "runtime/base/matrix.h"
#include "runtime/data/reader.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

class NativeShader;

inline constexpr int kNoShader = -1;
inline constexpr int kNoUniform = -1;

struct CShader {
    CShader();
    ~CShader();

    int index = 0;
    std::string name;
    int kind = 0;
    std::optional<std::string> error;  // why it did not compile
    ShaderStage error_stage = ShaderStage::Vertex;
    std::unique_ptr<NativeShader> native;  // null with an error
    int base_texture_stage = -1;

    // The uniforms that the runtime fills.
    struct {
        int matrices = kNoUniform;
        int light_directions = kNoUniform;
        int light_positions = kNoUniform;
        int light_colours = kNoUniform;
        int ambient_colour = kNoUniform;
        int lighting_enabled = kNoUniform;
    } builtin;
};

// The chunk SHDR. Needs the device.
void Shader_LoadChunk(Chunk chunk);
void Shader_FreeAll();

int Shader_Count();
CShader* Shader_GetByIndex(int index);
inline bool Shader_Exists(int index) { return Shader_GetByIndex(index) != nullptr; }
int Shader_FindByName(std::string_view name);
const char* Shader_GetName(int index);

// Both give -1 for a name that the shader lacks.
int Shader_GetUniform(const CShader& shader, std::string_view name);
int Shader_GetSamplerIndex(const CShader& shader, std::string_view name);

// Null stands for the built-in shaders.
CShader* Shader_Requested();
CShader* Shader_Current();
// The stage that the batcher binds its texture to.
int Shader_BaseTextureStage();

// Only notes the request.
void Shader_SetPending(CShader* shader);
// Draws the batch and makes the requested shader current. Raises if that one did not compile.
void Shader_ApplyPending();
// Both steps, unless it is current already.
void Shader_Select(CShader* shader);
// By index, or kNoShader; raises for any other number.
void Shader_Set(int index);
void Shader_Reset();

// Draws the batch and applies a pending switch: what scripts do before they set a uniform.
void Shader_PrepareForUniforms();

// These write to the current shader, and are false without one or for an unknown uniform. The first two take
// at most four values.
bool Shader_SetUniformInts(int uniform, std::span<const int32_t> values);
bool Shader_SetUniformFloats(int uniform, std::span<const float> values);
bool Shader_SetUniformArray(int uniform, std::span<const int32_t> values);
bool Shader_SetUniformArray(int uniform, std::span<const float> values);
bool Shader_SetUniformMatrices(int uniform, std::span<const Matrix> matrices);

// Around a change of device. Uniform values are kept.
void NativeShader_ReleaseAll();
void NativeShader_RecreateAll();

}  // namespace skl
