// The numbered render and sampler states, and what each starts as.
#pragma once

#include <array>
#include <bit>

#include "runtime/platform/gpu/gpu.h"

namespace skl {

// The numbers between these are stored too, and have no effect. Float states hold the float's bits.
enum class RenderState : int {
    ZTestEnable = 1,
    FillMode = 2,
    ZWriteEnable = 4,
    AlphaTestEnable = 5,
    SrcBlend = 6,
    DestBlend = 7,
    CullMode = 8,
    ZFunc = 9,
    AlphaTestRef = 10,
    AlphaTestFunc = 11,  // no effect: the test is always "greater"
    BlendEnable = 12,
    FogEnable = 13,
    FogColour = 15,
    FogStart = 17,
    FogEnd = 18,
    Lighting = 21,
    ColourWriteEnable = 24,
    StencilEnable = 25,
    StencilFail = 26,
    StencilDepthFail = 27,
    StencilPass = 28,
    StencilFunc = 29,
    StencilRef = 30,
    StencilReadMask = 31,
    StencilWriteMask = 32,
    SeparateAlphaEnable = 33,  // no effect: alpha is always blended by the next two
    SrcBlendAlpha = 34,
    DestBlendAlpha = 35,
};
inline constexpr int kRenderStateCount = 36;

enum class SamplerState : int {
    MagFilter,
    MinFilter,
    AddressU,
    AddressV,
    MipFilter,
    MinMip,
    MaxMip,
    MipBias,
    MaxAnisotropy,
    MipEnable,
};
inline constexpr int kSamplerStateCount = 10;

constexpr bool SamplerState_IsFloat(SamplerState state) {
    return state == SamplerState::MinMip || state == SamplerState::MaxMip || state == SamplerState::MipBias;
}

inline constexpr int kFillPoints = 1, kFillWireframe = 2, kFillSolid = 3;
inline constexpr int kFilterPoint = 0, kFilterLinear = 1, kFilterAnisotropic = 2;
inline constexpr int kAddressWrap = 0, kAddressClamp = 1;

// One value for every state.
struct StateValues {
    static constexpr int kCount = kRenderStateCount + kTextureStages * kSamplerStateCount;
    static constexpr int index_of(RenderState state) { return static_cast<int>(state); }
    static constexpr int index_of(int stage, SamplerState state) {
        return kRenderStateCount + stage * kSamplerStateCount + static_cast<int>(state);
    }
    static StateValues defaults();

    int operator[](RenderState state) const { return values[index_of(state)]; }
    int sampler(int stage, SamplerState state) const { return values[index_of(stage, state)]; }

    std::array<int32_t, kCount> values{};
};

}  // namespace skl
