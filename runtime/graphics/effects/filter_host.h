// The host of a filter: it runs a game shader over all that was drawn so far, or, for a single layer,
// captures that layer and lays the filtered picture over what was there.
#pragma once

#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/state_values.h"
#include "runtime/graphics/surface.h"

namespace skl {

class FilterHost final : public ZVObjectBase {
public:
    FilterHost(CShader& shader, const EffectDefinition& definition);

    // Scripts and layers reach these as the methods "step", "layer_begin" and so on.
    void Step();
    void LayerBegin();
    void LayerEnd();
    void RoomStart() {}
    void RoomEnd();
    void Cleanup() { captured_ = kNoSurface; }

private:
    // Uniforms, except for a sampler's `value`, which is its stage.
    struct ParameterSlots {
        int value;
        int dimensions = kNoUniform;
        int texel_size = kNoUniform;
    };

    void FilterTarget(int target);
    void CompositeCaptured();
    void UseShader(int source, const ViewArea& camera, bool premultiply);
    void SetParameter(const EffectParameter& parameter, const ParameterSlots& slots, const RValue& value);

    CShader& shader_;
    const EffectDefinition& definition_;
    std::vector<ParameterSlots> slots_;
    int captured_ = kNoSurface;
    StateValues outer_states_;  // to put back after the capture
    std::optional<int64_t> start_time_;
    int64_t elapsed_ = 0;
};

}  // namespace skl
