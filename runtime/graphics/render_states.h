// The numbered render and sampler states, and the stack they can be saved on.
//
// Setting a state only notes the wish. It is applied after the batch has been drawn, so vertices are always
// drawn with the states they were queued under, and a change that is undone in time costs nothing.
#pragma once

#include <bit>
#include <bitset>

#include "runtime/platform/gpu/gpu.h"

namespace skl {

struct PlatformTexture;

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

class RenderStateManager {
public:
    RenderStateManager();

    void SetDefaults();

    void SetRenderState(RenderState state, int value);
    template <typename Enum>
    requires std::is_enum_v<Enum>
    void SetRenderState(RenderState state, Enum value) { SetRenderState(state, static_cast<int>(value)); }
    int GetRenderState(RenderState state) const;

    // A stage that does not exist is ignored, and reads as 0.
    void SetSamplerState(int stage, SamplerState state, int value);
    void SetSamplerStateOfAllStages(SamplerState state, int value);
    int GetSamplerState(int stage, SamplerState state) const;
    int GetAppliedSamplerState(int stage, SamplerState state) const;

    // Only remembered, for PopState.
    void SetStageTexture(int stage, PlatformTexture* texture);
    void ForgetTexture(const PlatformTexture* texture);

    bool any_dirty() const { return any_dirty_; }
    void ApplyDirty();
    void ApplyAll();

    // Gives the new depth.
    int PushState();
    void PopState(bool restore_textures = false);
    int PeekPrevState(RenderState state) const;

    // States 1 to 35, for the debugger; gives their count.
    int WriteRenderStates(ByteWriter& out) const;

private:
    static constexpr int kStackSize = 32;

    struct Snapshot {
        StateValues states;
        std::array<PlatformTexture*, kTextureStages> textures{};
    };

    void SetState(int index, int value);

    Snapshot wanted_;
    StateValues applied_;
    std::bitset<StateValues::kCount> dirty_;
    bool any_dirty_ = false;
    std::array<Snapshot, kStackSize> stack_;
    int depth_ = 0;
};

inline RenderStateManager g_RenderStates;

// Puts all states back at the end of the scope.
class [[nodiscard]] SavedRenderStates {
public:
    SavedRenderStates() { g_RenderStates.PushState(); }
    ~SavedRenderStates() { g_RenderStates.PopState(); }
    SavedRenderStates(const SavedRenderStates&) = delete;
    SavedRenderStates& operator=(const SavedRenderStates&) = delete;
};

enum class BlendMode : int { Custom = -1, Normal, Add, Max, Subtract };

// Sets the four factors; an unknown mode counts as the normal one.
void Graphics_SetBlendModeKind(BlendMode mode);
BlendMode Graphics_GetBlendMode();

// These also say whether alpha is blended separately.
void Graphics_SetBlendMode(BlendMode mode);
void Graphics_SetBlendFactors(BlendFactor source, BlendFactor destination);
void Graphics_SetBlendFactors(BlendFactor source, BlendFactor destination, BlendFactor source_alpha,
                              BlendFactor destination_alpha);

// Turning fog off keeps its colour and range.
void Graphics_SetFog(bool enabled, uint32_t colour, float start, float end);
void Graphics_SetColourWrite(bool red, bool green, bool blue, bool alpha);
void Graphics_SetLighting(bool enabled);
void Graphics_SetTextureInterpolation(bool linear);
bool Graphics_IsInterpolating();

// Blending on, the display's own filtering, and all states sent to the device again.
void Graphics_ResetRenderStates();

}  // namespace skl
