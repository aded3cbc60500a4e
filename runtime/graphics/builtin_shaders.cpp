#include "runtime/graphics/builtin_shaders.h"

#include "runtime/base/colour.h"
#include "runtime/core/reports/console.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/lights.h"
#include "runtime/graphics/transforms.h"

namespace skl {
namespace {

constexpr const char* kVertexSource = R"(
layout(std140) uniform ModelViewProjectionConstantBuffer { mat4 worldmat, worldviewmat, worldviewprojmat; };
layout(std140) uniform VertexMaterialConstantBuffer { float fogstart, rcpfogrange; };
struct Light { vec3 posdir; float range; vec4 diffusecol; };
layout(std140) uniform LightingConstantBuffer { vec4 ambientcol; Light m_dirlights[8], m_pointlights[8]; };

in vec3 POSITION0;
in vec4 COLOR0;
in vec2 TEXCOORD0;
in vec3 NORMAL0;
out vec4 colour;
out vec2 texcoord;
out float fog;

vec3 diffuse_light(vec3 position, vec3 normal) {
    vec3 sum = vec3(0);
    for (int i = 0; i < 8; ++i) {
        sum += max(0.0, -dot(normal, m_dirlights[i].posdir)) * m_dirlights[i].diffusecol.rgb;
        vec3 ray = position - m_pointlights[i].posdir;
        float reach = length(ray);
        if (reach > 0.0 && reach < m_pointlights[i].range)
            sum += max(0.0, -dot(normal, ray / reach)) * m_pointlights[i].diffusecol.rgb;
    }
    return sum;
}

void main() {
    vec4 position = vec4(POSITION0, 1);
    gl_Position = worldviewprojmat * position;
    colour = COLOR0;
#if TEXTURED
    texcoord = TEXCOORD0;
#endif
#if LIT
    vec3 light = diffuse_light((worldmat * position).xyz, normalize(mat3(worldmat) * NORMAL0));
    colour.rgb = min(light * colour.rgb + ambientcol.rgb, 1.0);
#endif
#if FOG
    fog = ((worldviewmat * position).z - fogstart) * rcpfogrange;
#endif
}
)";

constexpr const char* kPixelSource = R"(
layout(std140) uniform PixelMaterialConstantBuffer { vec3 fogcol; float alpharef; };
uniform sampler2D simpleTexture;

in vec4 colour;
in vec2 texcoord;
in float fog;
out vec4 pixel;

void main() {
    pixel = colour;
#if TEXTURED
    pixel *= texture(simpleTexture, texcoord);
#endif
#if ALPHA_TEST
    // The margin keeps rounding from letting an alpha through that equals the reference.
    if (pixel.a <= alpharef + 0.00001) discard;
#endif
#if FOG
    pixel.rgb = mix(pixel.rgb, fogcol, clamp(fog, 0.0, 1.0));
#endif
}
)";

enum Feature : unsigned { kTextured = 1, kLit = 2, kFog = 4, kAlphaTest = 8, kFeatureCombinations = 16 };

enum ConstantBuffer { kMatrices, kVertexMaterial, kLighting, kPixelMaterial, kConstantBufferCount };

struct Variant {
    std::unique_ptr<GpuProgram> program;
    InputLayouts layouts;
};

struct BuiltinShaders {
    std::array<std::optional<Variant>, kFeatureCombinations> variants;
    std::array<std::unique_ptr<GpuBuffer>, kConstantBufferCount> constants;
} g_builtin_shaders;

unsigned features_for(const VertexFormat& format) {
    constexpr uint32_t kTexturedUsages = usage_flag(VertexUsage::Position) | usage_flag(VertexUsage::Colour) |
                                         usage_flag(VertexUsage::TexCoord);
    const StateValues& states = DeviceState_Values();
    unsigned features = 0;
    if (format.usage_flags == kTexturedUsages) features = kTextured;
    if (format.usage_flags == (kTexturedUsages | usage_flag(VertexUsage::Normal)))
        features = states[RenderState::Lighting] ? kTextured | kLit : kTextured;
    if (states[RenderState::FogEnable]) features |= kFog;
    if (states[RenderState::AlphaTestEnable]) features |= kAlphaTest;
    return features;
}

Variant make_variant(GpuDevice& device, unsigned features) {
    const auto has = [&](Feature feature) { return (features & feature) != 0; };
    const std::string head = format(
        "#version 330 core\n#define TEXTURED %d\n#define LIT %d\n#define FOG %d\n#define ALPHA_TEST %d\n",
        has(kTextured), has(kLit), has(kFog), has(kAlphaTest));
    GpuProgramResult made = device.create_program({
        .vertex = {head + kVertexSource,
                   {{"ModelViewProjectionConstantBuffer", kMatrices},
                    {"VertexMaterialConstantBuffer", kVertexMaterial},
                    {"LightingConstantBuffer", kLighting}},
                   {}},
        .pixel = {head + kPixelSource, {{"PixelMaterialConstantBuffer", 0}}, {{"simpleTexture", 0}}},
        .inputs = {"POSITION0", "COLOR0", "TEXCOORD0", "NORMAL0"},
    });
    if (!GR_D3D_CheckResult(made.program != nullptr, "")) g_DebugConsole.Output("%s\n", made.log.c_str());

    std::vector<ShaderInput> inputs{{VertexUsage::Position}, {VertexUsage::Colour}};
    if (has(kTextured)) inputs.push_back({VertexUsage::TexCoord});
    if (has(kLit)) inputs.push_back({VertexUsage::Normal});
    return {std::move(made.program), InputLayouts(std::move(inputs))};
}

std::array<Matrix, 3> matrix_constants() {
    return {Graphics_GetMatrix(MatrixType::World), Graphics_GetMatrix(MatrixType::WorldView),
            Graphics_GetMatrix(MatrixType::WorldViewProjection)};
}

Vector4 vertex_material() {
    const float start = std::bit_cast<float>(DeviceState_Values()[RenderState::FogStart]);
    const float range = std::bit_cast<float>(DeviceState_Values()[RenderState::FogEnd]) - start;
    return {start, range > 0 ? 1 / range : 1};
}

Vector4 pixel_material() {
    const Vector4 fog = Colour_ToChannels(DeviceState_Values()[RenderState::FogColour]);
    return {fog[0], fog[1], fog[2], DeviceState_Values()[RenderState::AlphaTestRef] / 255.0f};
}

struct LightingConstants {
    struct Entry {
        Vector4 place{0, 1, 0, 1};
        Vector4 colour{};
    };

    Vector4 ambient;
    std::array<Entry, kLightCount> directional{}, point{};
};

LightingConstants lighting_constants() {
    LightingConstants constants{Colour_ToChannels(Light_Table().ambient.value_or(kAlphaMask))};
    for (int i = 0; i < kLightCount; ++i) {
        const Light& light = Light_Table().lights[i];
        if (!light.enabled) continue;
        const Vector4& towards = light.towards_light;
        if (light.type == LightType::Point)
            constants.point[i] = {light.position_range, Colour_ToChannels(light.colour)};
        else
            constants.directional[i] = {{-towards[0], -towards[1], -towards[2], 1},
                                        Colour_ToChannels(light.colour)};
    }
    return constants;
}

template <typename Constants>
void upload(GpuDevice& device, ConstantBuffer which, const Constants& constants) {
    std::unique_ptr<GpuBuffer>& buffer = g_builtin_shaders.constants[which];
    if (!buffer) buffer = Graphics_CreateBuffer(sizeof constants);
    if (!buffer) return;
    buffer->write({reinterpret_cast<const uint8_t*>(&constants), sizeof constants});
    if (which == kPixelMaterial)
        device.bind_constants(ShaderStage::Pixel, 0, *buffer);
    else
        device.bind_constants(ShaderStage::Vertex, which, *buffer);
}

}  // namespace

BoundShader BuiltinShaders_Bind(GpuDevice& device, const VertexFormat& format) {
    const uint32_t dirty = DeviceState_TakeDirty(kDirtyBuiltinConstants);
    if (dirty & kDirtyMatrices) upload(device, kMatrices, matrix_constants());
    if (dirty & kDirtyVertexMaterial) upload(device, kVertexMaterial, vertex_material());
    if (dirty & kDirtyLighting) upload(device, kLighting, lighting_constants());
    if (dirty & kDirtyPixelMaterial) upload(device, kPixelMaterial, pixel_material());

    const unsigned features = features_for(format);
    std::optional<Variant>& variant = g_builtin_shaders.variants[features];
    if (!variant) variant = make_variant(device, features);
    return {variant->program.get(), variant->layouts.GetForFormat(format)};
}

void BuiltinShaders_Release() { g_builtin_shaders = {}; }

}  // namespace skl
