#include "runtime/graphics/render_states.h"

#include <algorithm>

#include "runtime/base/colour.h"
#include "runtime/core/reports/console.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/textures/bindings.h"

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

struct BlendPair {
    BlendFactor source, destination;
};

// By BlendMode.
constexpr std::array<BlendPair, 4> kBlendModes{{
    {BlendFactor::SrcAlpha, BlendFactor::InvSrcAlpha},
    {BlendFactor::SrcAlpha, BlendFactor::One},
    {BlendFactor::SrcAlpha, BlendFactor::InvSrcColour},
    {BlendFactor::Zero, BlendFactor::InvSrcColour},
}};

bool exists(RenderState state) { return static_cast<unsigned>(state) < kRenderStateCount; }

bool exists(int stage, SamplerState state) {
    return static_cast<unsigned>(stage) < kTextureStages && static_cast<unsigned>(state) < kSamplerStateCount;
}

void set_factors(BlendPair colour, BlendPair alpha) {
    g_RenderStates.SetRenderState(RenderState::SrcBlend, colour.source);
    g_RenderStates.SetRenderState(RenderState::DestBlend, colour.destination);
    g_RenderStates.SetRenderState(RenderState::SrcBlendAlpha, alpha.source);
    g_RenderStates.SetRenderState(RenderState::DestBlendAlpha, alpha.destination);
}

bool holds(RenderState source, RenderState destination, BlendPair pair) {
    return g_RenderStates.GetRenderState(source) == static_cast<int>(pair.source) &&
           g_RenderStates.GetRenderState(destination) == static_cast<int>(pair.destination);
}

}  // namespace

StateValues StateValues::defaults() {
    StateValues all;
    for (const StateDefault& row : kRenderDefaults) all.values[index_of(row.state)] = row.value;
    auto next = all.values.begin() + kRenderStateCount;
    while (next != all.values.end()) next = std::copy(kSamplerDefaults.begin(), kSamplerDefaults.end(), next);
    return all;
}

RenderStateManager::RenderStateManager() {
    SetDefaults();
    stack_[0] = wanted_;  // what popping an empty stack restores
}

void RenderStateManager::SetDefaults() {
    applied_ = StateValues::defaults();
    wanted_ = {applied_};
    dirty_.set();
    any_dirty_ = true;
}

void RenderStateManager::SetState(int index, int value) {
    if (wanted_.states.values[index] == value) return;
    wanted_.states.values[index] = value;
    dirty_[index] = value != applied_.values[index];
    any_dirty_ = dirty_.any();
}

void RenderStateManager::SetRenderState(RenderState state, int value) {
    if (exists(state)) SetState(StateValues::index_of(state), value);
}

int RenderStateManager::GetRenderState(RenderState state) const {
    return exists(state) ? wanted_.states[state] : 0;
}

void RenderStateManager::SetSamplerState(int stage, SamplerState state, int value) {
    if (exists(stage, state)) SetState(StateValues::index_of(stage, state), value);
}

void RenderStateManager::SetSamplerStateOfAllStages(SamplerState state, int value) {
    for (int stage = 0; stage < kTextureStages; ++stage) SetSamplerState(stage, state, value);
}

int RenderStateManager::GetSamplerState(int stage, SamplerState state) const {
    return exists(stage, state) ? wanted_.states.sampler(stage, state) : 0;
}

int RenderStateManager::GetAppliedSamplerState(int stage, SamplerState state) const {
    return exists(stage, state) ? applied_.sampler(stage, state) : 0;
}

void RenderStateManager::SetStageTexture(int stage, PlatformTexture* texture) {
    if (static_cast<unsigned>(stage) < kTextureStages) wanted_.textures[stage] = texture;
}

void RenderStateManager::ForgetTexture(const PlatformTexture* texture) {
    const auto forget_in = [&](Snapshot& snapshot) {
        for (PlatformTexture*& held : snapshot.textures) {
            if (held == texture) held = nullptr;
        }
    };
    forget_in(wanted_);
    std::for_each(stack_.begin(), stack_.end(), forget_in);
}

void RenderStateManager::ApplyDirty() {
    if (!any_dirty_) return;
    applied_ = wanted_.states;
    for (int index = 0; index < StateValues::kCount; ++index) {
        if (!dirty_[index]) continue;
        const int value = applied_.values[index];
        if (const int sampler = index - kRenderStateCount; sampler < 0)
            DeviceState_SetRenderState(RenderState{index}, value);
        else
            DeviceState_SetSamplerState(sampler / kSamplerStateCount,
                                        SamplerState{sampler % kSamplerStateCount}, value);
    }
    dirty_.reset();
    any_dirty_ = false;
}

void RenderStateManager::ApplyAll() {
    dirty_.set();
    any_dirty_ = true;
    ApplyDirty();
}

int RenderStateManager::PushState() {
    stack_[depth_] = wanted_;
    if (depth_ + 1 < kStackSize) return ++depth_;
    g_DebugConsole.Output("GPU state stack has run out of space\n");
    return depth_;
}

void RenderStateManager::PopState(bool restore_textures) {
    if (depth_ > 0)
        --depth_;
    else
        g_DebugConsole.Output("Attempting to drop below bottom of GPU state stack\n");
    const Snapshot& saved = stack_[depth_];
    for (int index = 0; index < StateValues::kCount; ++index) SetState(index, saved.states.values[index]);
    if (!restore_textures) return;
    VertexBuilder_Flush();
    for (int stage = 0; stage < kTextureStages; ++stage) GR_D3D_SetTexture(stage, saved.textures[stage]);
}

int RenderStateManager::PeekPrevState(RenderState state) const {
    if (depth_ > 0) return exists(state) ? stack_[depth_ - 1].states[state] : 0;
    g_DebugConsole.Output("RenderStateManager::PeekPrevState() - state stack is empty so nothing to read\n");
    return 0;
}

int RenderStateManager::WriteRenderStates(ByteWriter& out) const {
    for (int state = 1; state < kRenderStateCount; ++state) out.i32(wanted_.states.values[state]);
    return kRenderStateCount - 1;
}

void Graphics_SetBlendModeKind(BlendMode mode) {
    const auto row = static_cast<size_t>(mode);
    const BlendPair pair = kBlendModes[row < kBlendModes.size() ? row : 0];
    set_factors(pair, pair);
}

BlendMode Graphics_GetBlendMode() {
    for (size_t row = 0; row < kBlendModes.size(); ++row) {
        if (holds(RenderState::SrcBlend, RenderState::DestBlend, kBlendModes[row]) &&
            holds(RenderState::SrcBlendAlpha, RenderState::DestBlendAlpha, kBlendModes[row]))
            return static_cast<BlendMode>(row);
    }
    return BlendMode::Custom;
}

void Graphics_SetBlendMode(BlendMode mode) {
    Graphics_SetBlendModeKind(mode);
    g_RenderStates.SetRenderState(RenderState::SeparateAlphaEnable, false);
}

void Graphics_SetBlendFactors(BlendFactor source, BlendFactor destination) {
    set_factors({source, destination}, {source, destination});
    g_RenderStates.SetRenderState(RenderState::SeparateAlphaEnable, false);
}

void Graphics_SetBlendFactors(BlendFactor source, BlendFactor destination, BlendFactor source_alpha,
                              BlendFactor destination_alpha) {
    set_factors({source, destination}, {source_alpha, destination_alpha});
    g_RenderStates.SetRenderState(RenderState::SeparateAlphaEnable, true);
}

void Graphics_SetFog(bool enabled, uint32_t colour, float start, float end) {
    g_RenderStates.SetRenderState(RenderState::FogEnable, enabled);
    if (!enabled) return;
    g_RenderStates.SetRenderState(RenderState::FogColour, static_cast<int>(colour | kAlphaMask));
    g_RenderStates.SetRenderState(RenderState::FogStart, std::bit_cast<int>(start));
    g_RenderStates.SetRenderState(RenderState::FogEnd, std::bit_cast<int>(end));
}

void Graphics_SetColourWrite(bool red, bool green, bool blue, bool alpha) {
    g_RenderStates.SetRenderState(RenderState::ColourWriteEnable, red | green << 1 | blue << 2 | alpha << 3);
}

void Graphics_SetLighting(bool enabled) { g_RenderStates.SetRenderState(RenderState::Lighting, enabled); }

void Graphics_SetTextureInterpolation(bool linear) {
    for (const SamplerState filter : {SamplerState::MagFilter, SamplerState::MinFilter})
        g_RenderStates.SetSamplerStateOfAllStages(filter, linear ? kFilterLinear : kFilterPoint);
}

bool Graphics_IsInterpolating() {
    return g_RenderStates.GetSamplerState(0, SamplerState::MagFilter) == kFilterLinear;
}

void Graphics_ResetRenderStates() {
    if (!Graphics_Device()) return;
    VertexBuilder_Flush();
    DeviceState_Reset();
    g_RenderStates.SetRenderState(RenderState::BlendEnable, true);
    GR_D3D_SetTexture(0, nullptr);
    Graphics_SetTextureInterpolation(Display_State().interpolate);
    g_RenderStates.ApplyAll();
}

}  // namespace skl
