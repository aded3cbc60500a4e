#include "runtime/graphics/device_state.h"

#include "runtime/data/game_data.h"

namespace skl {
namespace {

struct DeviceState {
    StateValues block = StateValues::defaults();
    StateValues saved = block;
    uint32_t dirty = kDirtyEverything;
} state;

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
    const Enum value{state.block[id]};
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

GpuBlendState blend_state() {
    using enum RenderState;
    return {.enabled = state.block[BlendEnable] != 0,
            .source = colour_factor(SrcBlend),
            .destination = colour_factor(DestBlend),
            .source_alpha = alpha_factor(SrcBlendAlpha),
            .destination_alpha = alpha_factor(DestBlendAlpha),
            .write_mask = state.block[ColourWriteEnable] & kAllColourChannels};
}

GpuDepthStencilState depth_stencil_state() {
    using enum RenderState;
    return {.depth_test = state.block[ZTestEnable] != 0,
            .depth_write = state.block[ZWriteEnable] != 0,
            .depth_comparison = comparison(ZFunc),
            .stencil_test = state.block[StencilEnable] != 0,
            .stencil_comparison = comparison(StencilFunc),
            .stencil_fail = stencil_op(StencilFail),
            .stencil_depth_fail = stencil_op(StencilDepthFail),
            .stencil_pass = stencil_op(StencilPass),
            .stencil_reference = static_cast<uint8_t>(state.block[StencilRef]),
            .stencil_read_mask = static_cast<uint8_t>(state.block[StencilReadMask]),
            .stencil_write_mask = static_cast<uint8_t>(state.block[StencilWriteMask])};
}

GpuRasterState raster_state() {
    const int fill = state.block[RenderState::FillMode];
    return {.wireframe = fill == kFillPoints || fill == kFillWireframe,
            .cull = enum_or(RenderState::CullMode, CullMode::Front, CullMode::Back, CullMode::None)};
}

GpuSamplerState sampler_state(int stage) {
    using enum SamplerState;
    const auto value = [&](SamplerState id) { return state.block.sampler(stage, id); };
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

const StateValues& DeviceState_Values() { return state.block; }

void DeviceState_SetRenderState(RenderState id, int value) {
    if (static_cast<unsigned>(id) >= kRenderStateCount) return;
    state.block.values[StateValues::index_of(id)] = value;
    state.dirty |= flags_fed_by(id);
    // Games without layers have one switch for both.
    if (id == RenderState::ZTestEnable && !Data_LayerMode())
        DeviceState_SetRenderState(RenderState::ZWriteEnable, value);
}

void DeviceState_SetSamplerState(int stage, SamplerState id, int value) {
    state.block.values.at(StateValues::index_of(stage, id)) = value;
    state.dirty |= kDirtyFirstSampler << stage;
}

void DeviceState_Reset() {
    state.block = StateValues::defaults();
    state.dirty |= kDirtyBlock;
}

void DeviceState_Save() { state.saved = state.block; }

void DeviceState_Restore() {
    state.block = state.saved;
    state.dirty |= kDirtyBlock;
}

void DeviceState_MarkDirty(uint32_t flags) { state.dirty |= flags; }

uint32_t DeviceState_TakeDirty(uint32_t flags) {
    const uint32_t taken = state.dirty & flags;
    state.dirty &= ~flags;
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
