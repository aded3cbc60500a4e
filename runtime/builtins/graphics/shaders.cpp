// The shader_ built-ins, and the textures of the further stages that shaders sample.
#include "runtime/graphics/shader.h"

#include "runtime/builtins/graphics/gpu_arguments.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/graphics/transforms.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

const CShader* shader_argument(const Args& args) {
    const CShader* shader = Shader_GetByIndex(args.int32(0));
    Builtin_Require(shader, "Illegal shader handle");
    return shader;
}

// The items of the second argument; none after an error. Copies, since converting one may run a script that
// changes the array.
std::vector<RValue> array_argument(const Args& args, size_t least) {
    if (!Builtin_Require(args[1].is_array(), "Illegal argument type")) return {};
    const std::vector<RValue>& items = args[1].array()->items;
    if (!Builtin_Require(items.size() >= least, "Illegal array count")) return {};
    return items;
}

std::vector<int32_t> integers(std::span<const RValue> values) {
    std::vector<int32_t> numbers;
    for (const RValue& value : values) numbers.push_back(RValue_ToInt32(value));
    return numbers;
}

// The uniform of the first argument, ready to be written.
int prepared_uniform(const Args& args) {
    Shader_PrepareForUniforms();
    return args.int32(0);
}

const TextureSlot* slot_argument(const Args& args) {
    return GR_Texture_GetLoadedSlot(GR_Texture_FromValue(args.number_or_pointer(0)).slot);
}

}  // namespace

SKL_BUILTIN(shader_set, 1) { Shader_Set(args.int32(0)); }
SKL_BUILTIN(shader_reset, 1) { Shader_Reset(); }
SKL_BUILTIN(shader_current, 0) { result = Shader_Requested() ? Shader_Requested()->index : kNoShader; }
SKL_BUILTIN(shaders_are_supported, 0) { result = true; }

SKL_BUILTIN(shader_get_name, 1) {
    const int index = args.int32(0);
    if (!Shader_Exists(index)) return Error_Raise("Illegal shader index %d", index);
    result = Shader_GetName(index);
}

SKL_BUILTIN(shader_is_compiled, 1) {
    const CShader* shader = shader_argument(args);
    result = shader && !shader->error;
}

SKL_BUILTIN(shader_get_uniform, 2) {
    const CShader* shader = shader_argument(args);
    result = shader ? Shader_GetUniform(*shader, args.string(1)) : kNoUniform;
}

SKL_BUILTIN(shader_get_sampler_index, 2) {
    const CShader* shader = shader_argument(args);
    result = shader ? Shader_GetSamplerIndex(*shader, args.string(1)) : -1;
}

SKL_BUILTIN(shader_set_uniform_i, kAnyCount) {
    Shader_SetUniformInts(prepared_uniform(args), integers(args.from(1)));
}

SKL_BUILTIN(shader_set_uniform_f, kAnyCount) {
    Shader_SetUniformFloats(prepared_uniform(args), Builtin_Floats(args.from(1)));
}

SKL_BUILTIN(shader_set_uniform_i_array, 2) {
    const auto items = array_argument(args, 1);
    if (!items.empty()) Shader_SetUniformArray(prepared_uniform(args), integers(items));
}

SKL_BUILTIN(shader_set_uniform_f_array, 2) {
    const auto items = array_argument(args, 1);
    if (!items.empty()) Shader_SetUniformArray(prepared_uniform(args), Builtin_Floats(items));
}

SKL_BUILTIN(shader_set_uniform_f_buffer, 4) {
    const int index = args.int32(1), offset = args.int32(2), count = args.int32(3);
    const IBuffer* buffer = Buffer_Get(index);
    if (!buffer) return Error_Raise("Illegal Buffer Index %d", index);
    if (offset < 0) return Error_Raise("Illegal Buffer Offset %d", offset);
    if (count <= 0 || offset + count * sizeof(float) > buffer->bytes().size())
        return Error_Raise("Illegal Buffer Count %d. Trying to read outside of the buffer.", count);
    std::vector<float> values(count);
    std::memcpy(values.data(), &buffer->bytes()[offset], count * sizeof(float));
    Shader_SetUniformArray(prepared_uniform(args), values);
}

SKL_BUILTIN(shader_set_uniform_matrix, 1) {
    Shader_SetUniformMatrices(prepared_uniform(args), {&Graphics_GetMatrix(MatrixType::World), 1});
}

SKL_BUILTIN(shader_set_uniform_matrix_array, 2) {
    constexpr size_t kPerMatrix = std::tuple_size_v<Matrix>;
    const std::vector<float> numbers = Builtin_Floats(array_argument(args, kPerMatrix));
    if (numbers.empty()) return;
    std::vector<Matrix> matrices(numbers.size() / kPerMatrix);
    std::memcpy(matrices.data(), numbers.data(), matrices.size() * sizeof(Matrix));
    Shader_SetUniformMatrices(prepared_uniform(args), matrices);
}

SKL_BUILTIN(texture_set_stage, 2) {
    const int stage = args.int32(0);
    const TextureValue texture = GR_Texture_FromValue(args.number_or_pointer(1));
    VertexBuilder_Flush();
    const TextureSlot* slot = GR_Texture_GetLoadedSlot(texture.slot);
    // An image whose page is still loading leaves the stage as it is.
    if (slot || !texture.entry) GR_D3D_SetTexture(stage, slot ? slot->texture : nullptr);
}

SKL_BUILTIN(texture_get_texel_width, 1) {
    const TextureSlot* slot = slot_argument(args);
    result = slot ? slot->inverse_width : 1;
}

SKL_BUILTIN(texture_get_texel_height, 1) {
    const TextureSlot* slot = slot_argument(args);
    result = slot ? slot->inverse_height : 1;
}

}  // namespace skl
