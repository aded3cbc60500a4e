#include "runtime/graphics/render_states.h"

#include <algorithm>

#include "runtime/base/colour.h"
#include "runtime/core/reports/console.h"
#include "runtime/graphics/device_state.h"

namespace skl {
namespace {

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

RenderStateManager::RenderStateManager() {
    SetDefaults();
    stack_[0] = wanted_;  // what popping an empty stack restores
}

void RenderStateManager::SetDefaults() {
    applied_ = StateValues::defaults();
    wanted_ = applied_;
    dirty_.set();
    any_dirty_ = true;
}

void RenderStateManager::SetState(int index, int value) {
    if (wanted_.values[index] == value) return;
    wanted_.values[index] = value;
    dirty_[index] = value != applied_.values[index];
    any_dirty_ = dirty_.any();
}

void RenderStateManager::SetRenderState(RenderState state, int value) {
    if (exists(state)) SetState(StateValues::index_of(state), value);
}

int RenderStateManager::GetRenderState(RenderState state) const { return exists(state) ? wanted_[state] : 0; }

void RenderStateManager::SetSamplerState(int stage, SamplerState state, int value) {
    if (exists(stage, state)) SetState(StateValues::index_of(stage, state), value);
}

void RenderStateManager::SetSamplerStateOfAllStages(SamplerState state, int value) {
    for (int stage = 0; stage < kTextureStages; ++stage) SetSamplerState(stage, state, value);
}

int RenderStateManager::GetSamplerState(int stage, SamplerState state) const {
    return exists(stage, state) ? wanted_.sampler(stage, state) : 0;
}

int RenderStateManager::GetAppliedSamplerState(int stage, SamplerState state) const {
    return exists(stage, state) ? applied_.sampler(stage, state) : 0;
}

void RenderStateManager::ApplyDirty() {
    if (!any_dirty_) return;
    applied_ = wanted_;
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

void RenderStateManager::SetStates(const StateValues& states) {
    for (int index = 0; index < StateValues::kCount; ++index) SetState(index, states.values[index]);
}

int RenderStateManager::PushState() {
    stack_[depth_] = wanted_;
    if (depth_ + 1 < kStackSize) return ++depth_;
    g_DebugConsole.Output("GPU state stack has run out of space\n");
    return depth_;
}

void RenderStateManager::PopState() {
    if (depth_ > 0)
        --depth_;
    else
        g_DebugConsole.Output("Attempting to drop below bottom of GPU state stack\n");
    SetStates(stack_[depth_]);
}

int RenderStateManager::PeekPrevState(RenderState state) const {
    if (depth_ > 0) return exists(state) ? stack_[depth_ - 1][state] : 0;
    g_DebugConsole.Output("RenderStateManager::PeekPrevState() - state stack is empty so nothing to read\n");
    return 0;
}

int RenderStateManager::WriteRenderStates(ByteWriter& out) const {
    for (int state = 1; state < kRenderStateCount; ++state) out.i32(wanted_.values[state]);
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

}  // namespace skl
