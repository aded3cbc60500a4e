#include "runtime/graphics/state_values.h"

#include <algorithm>

namespace skl {
namespace {

struct StateDefault {
    template <typename Value>
    constexpr StateDefault(RenderState which, Value initial)
        : state(which), value(static_cast<int>(initial)) {}

    RenderState state;
    int value;
};

// All others start as 0.
constexpr StateDefault kRenderDefaults[] = {
    {RenderState::FillMode, kFillSolid},
    {RenderState::ZWriteEnable, true},
    {RenderState::ZFunc, Comparison::LessEqual},
    {RenderState::AlphaTestFunc, Comparison::Greater},
    {RenderState::BlendEnable, true},
    {RenderState::SrcBlend, BlendFactor::SrcAlpha},
    {RenderState::DestBlend, BlendFactor::InvSrcAlpha},
    {RenderState::SrcBlendAlpha, BlendFactor::SrcAlpha},
    {RenderState::DestBlendAlpha, BlendFactor::InvSrcAlpha},
    {RenderState::ColourWriteEnable, kAllColourChannels},
    {RenderState::FogEnd, std::bit_cast<int>(1.0f)},
    {RenderState::StencilFail, StencilOp::Keep},
    {RenderState::StencilDepthFail, StencilOp::Keep},
    {RenderState::StencilPass, StencilOp::Keep},
    {RenderState::StencilFunc, Comparison::Always},
    {RenderState::StencilReadMask, -1},
    {RenderState::StencilWriteMask, -1},
    // Without effect, but the debugger is shown them.
    {RenderState{3}, 2},
    {RenderState{16}, 1},
    {RenderState{23}, 3},
};

constexpr std::array<int, kSamplerStateCount> kSamplerDefaults{
    kFilterLinear,              // magnification
    kFilterLinear,              // minification
    kAddressClamp,              // u
    kAddressClamp,              // v
    kFilterLinear,              // between mips
    0,                          // lowest mip
    std::bit_cast<int>(16.0f),  // highest mip
    0,                          // mip bias
    16,                         // anisotropy
    2,                          // mips only for the textures that are marked for them
};

}  // namespace

StateValues StateValues::defaults() {
    StateValues all;
    for (const StateDefault& row : kRenderDefaults) all.values[index_of(row.state)] = row.value;
    auto next = all.values.begin() + kRenderStateCount;
    while (next != all.values.end()) next = std::copy(kSamplerDefaults.begin(), kSamplerDefaults.end(), next);
    return all;
}

}  // namespace skl
