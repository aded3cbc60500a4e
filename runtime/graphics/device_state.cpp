#include "runtime/graphics/device_state.h"

#include <utility>

#include "runtime/data/game_data.h"

namespace skl {
namespace {

struct DeviceState {
    StateValues block = StateValues::defaults();
    StateValues saved = block;
    bool collects_coverage = false;
    uint32_t dirty = kDirtyEverything;
} g_states;

constexpr uint32_t kDirtyBlock = kDirtyEverything & ~(kDirtyMatrices | kDirtyLighting);

uint32_t flags_fed_by(RenderState id) {
    using enum RenderState;
    if (id >= StencilEnable && id <= StencilWriteMask) return kDirtyDepthStencil;
    switch (id) {
        case SrcBlend:
        case DestBlend:
        case BlendEnable:
        case ColourWriteEnable:
        case SrcBlendAlpha:
        case DestBlendAlpha: return kDirtyBlend;
        case ZTestEnable:
        case ZWriteEnable:
        case ZFunc: return kDirtyDepthStencil;
        case FillMode:
        case RenderState::CullMode: return kDirtyRaster;
        case AlphaTestRef:
        case FogColour: return kDirtyPixelMaterial;
        case FogStart:
        case FogEnd: return kDirtyVertexMaterial;
        default: return 0;  // also the switches that choose among the built-in shaders
    }
}

// Scripts may store any number in a state.
template <typename Enum>
Enum enum_or(RenderState id, Enum first, Enum last, Enum otherwise) {
    const Enum value{g_states.block[id]};
    return value >= first && value <= last ? value : otherwise;
}

BlendFactor colour_factor(RenderState id) {
    using enum BlendFactor;
    return enum_or(id, One, SrcAlphaSaturated, enum_or(id, Constant, InvConstant, Zero));
}

BlendFactor alpha_factor(RenderState id) {
    using enum BlendFactor;
    switch (const BlendFactor factor = colour_factor(id)) {
        case SrcColour: return SrcAlpha;
        case InvSrcColour: return InvSrcAlpha;
        case DestColour: return DestAlpha;
        case InvDestColour: return InvDestAlpha;
        default: return factor;
    }
}

Comparison comparison(RenderState id) {
    return enum_or(id, Comparison::Never, Comparison::Always, Comparison::Always);
}

StencilOp stencil_op(RenderState id) {
    return enum_or(id, StencilOp::Keep, StencilOp::Decrement, StencilOp::Keep);
}

// Light that is added or taken away hides nothing. All else hides as much as its alpha says.
void blend_coverage(GpuBlendState& state) {
    using enum BlendFactor;
    if (state.destination == One || state.destination == InvSrcColour) {
        state.source_alpha = Zero;
        state.destination_alpha = One;
    } else if (state.source_alpha == SrcAlpha) {
        state.source_alpha = One;
    }
}

GpuBlendState blend_state() {
    using enum RenderState;
    GpuBlendState state{.enabled = g_states.block[BlendEnable] != 0,
                        .source = colour_factor(SrcBlend),
                        .destination = colour_factor(DestBlend),
                        .source_alpha = alpha_factor(SrcBlendAlpha),
                        .destination_alpha = alpha_factor(DestBlendAlpha),
                        .write_mask = g_states.block[ColourWriteEnable] & kAllColourChannels};
    if (g_states.collects_coverage && !g_states.block[SeparateAlphaEnable]) blend_coverage(state);
    return state;
}

GpuDepthStencilState depth_stencil_state() {
    using enum RenderState;
    return {.depth_test = g_states.block[ZTestEnable] != 0,
            .depth_write = g_states.block[ZWriteEnable] != 0,
            .depth_comparison = comparison(ZFunc),
            .stencil_test = g_states.block[StencilEnable] != 0,
            .stencil_comparison = comparison(StencilFunc),
            .stencil_fail = stencil_op(StencilFail),
            .stencil_depth_fail = stencil_op(StencilDepthFail),
            .stencil_pass = stencil_op(StencilPass),
            .stencil_reference = static_cast<uint8_t>(g_states.block[StencilRef]),
            .stencil_read_mask = static_cast<uint8_t>(g_states.block[StencilReadMask]),
            .stencil_write_mask = static_cast<uint8_t>(g_states.block[StencilWriteMask])};
}

GpuRasterState raster_state() {
    const int fill = g_states.block[RenderState::FillMode];
    return {.wireframe = fill == kFillPoints || fill == kFillWireframe,
            .cull = enum_or(RenderState::CullMode, CullMode::Front, CullMode::Back, CullMode::None)};
}

GpuSamplerState sampler_state(int stage) {
    using enum SamplerState;
    const auto value = [&](SamplerState id) { return g_states.block.sampler(stage, id); };
    return {.linear_magnify = value(MagFilter) == kFilterLinear,
            .linear_minify = value(MinFilter) == kFilterLinear,
            .linear_mip = value(MipFilter) == kFilterLinear,
            .anisotropic = value(MipFilter) == kFilterAnisotropic,
            .clamp_u = value(AddressU) != kAddressWrap,
            .clamp_v = value(AddressV) != kAddressWrap,
            .min_level = std::bit_cast<float>(value(MinMip)),
            .max_level = std::bit_cast<float>(value(MaxMip)),
            .level_bias = std::bit_cast<float>(value(MipBias)),
            .max_anisotropy = value(MaxAnisotropy)};
}

}  // namespace

const StateValues& DeviceState_Values() { return g_states.block; }

void DeviceState_SetRenderState(RenderState id, int value) {
    if (static_cast<unsigned>(id) >= kRenderStateCount) return;
    g_states.block.values[StateValues::index_of(id)] = value;
    g_states.dirty |= flags_fed_by(id);
    // Games without layers have one switch for both.
    if (id == RenderState::ZTestEnable && !Data_LayerMode())
        DeviceState_SetRenderState(RenderState::ZWriteEnable, value);
}

void DeviceState_SetSamplerState(int stage, SamplerState id, int value) {
    g_states.block.values.at(StateValues::index_of(stage, id)) = value;
    g_states.dirty |= kDirtyFirstSampler << stage;
}

void DeviceState_Reset() {
    g_states.block = StateValues::defaults();
    g_states.dirty |= kDirtyBlock;
}

void DeviceState_CollectCoverage(bool on) {
    if (std::exchange(g_states.collects_coverage, on) != on) g_states.dirty |= kDirtyBlend;
}

void DeviceState_Save() { g_states.saved = g_states.block; }

void DeviceState_Restore() {
    g_states.block = g_states.saved;
    g_states.dirty |= kDirtyBlock;
}

void DeviceState_MarkDirty(uint32_t flags) { g_states.dirty |= flags; }

uint32_t DeviceState_TakeDirty(uint32_t flags) {
    const uint32_t taken = g_states.dirty & flags;
    g_states.dirty &= ~flags;
    return taken;
}

void DeviceState_Apply(GpuDevice& device) {
    const uint32_t dirty = DeviceState_TakeDirty(~kDirtyBuiltinConstants);
    if (!dirty) return;
    if (dirty & kDirtyBlend) device.set_blend(blend_state());
    if (dirty & kDirtyDepthStencil) device.set_depth_stencil(depth_stencil_state());
    if (dirty & kDirtyRaster) device.set_raster(raster_state());
    for (int stage = 0; stage < kTextureStages; ++stage) {
        if (dirty & kDirtyFirstSampler << stage) device.set_sampler(stage, sampler_state(stage));
    }
}

}  // namespace skl
