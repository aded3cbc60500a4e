// The render states that drawing asks for, and the stack they can be saved on.
//
// Setting a state only notes the wish. It is applied after the batch has been drawn, so vertices are always
// drawn with the states they were queued under, and a change that is undone in time costs nothing.
#pragma once

#include <bitset>

#include "runtime/graphics/state_values.h"

namespace skl {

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

    bool any_dirty() const { return any_dirty_; }
    void ApplyDirty();
    void ApplyAll();

    const StateValues& GetStates() const { return wanted_; }
    void SetStates(const StateValues& states);

    // The stack belongs to scripts, which may leave it full. Gives the new depth.
    int PushState();
    void PopState();
    int PeekPrevState(RenderState state) const;

    // States 1 to 35, for the debugger; gives their count.
    int WriteRenderStates(ByteWriter& out) const;

private:
    static constexpr int kStackSize = 32;

    void SetState(int index, int value);

    StateValues wanted_;
    StateValues applied_;
    std::bitset<StateValues::kCount> dirty_;
    bool any_dirty_ = false;
    std::array<StateValues, kStackSize> stack_;
    int depth_ = 0;
};

inline RenderStateManager g_RenderStates;

// Puts all states back at the end of the scope.
class [[nodiscard]] SavedRenderStates {
public:
    SavedRenderStates() = default;
    ~SavedRenderStates() { g_RenderStates.SetStates(states_); }
    SavedRenderStates(const SavedRenderStates&) = delete;
    SavedRenderStates& operator=(const SavedRenderStates&) = delete;

private:
    const StateValues states_ = g_RenderStates.GetStates();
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

}  // namespace skl
