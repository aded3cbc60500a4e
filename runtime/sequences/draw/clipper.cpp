#include "runtime/sequences/draw/clipper.h"

#include "runtime/base/scope.h"
#include "runtime/graphics/render_states.h"

namespace skl {
namespace {

// Clips can nest deeper than the stack of render states does.
class [[nodiscard]] ScopedState {
public:
    template <typename Value>
    ScopedState(RenderState state, Value value)
        : state_(state), saved_(g_RenderStates.GetRenderState(state)) {
        g_RenderStates.SetRenderState(state, value);
    }
    ~ScopedState() { g_RenderStates.SetRenderState(state_, saved_); }
    ScopedState(const ScopedState&) = delete;
    ScopedState& operator=(const ScopedState&) = delete;

private:
    RenderState state_;
    int saved_;
};

void draw_where_stencil_is(int value, StencilOp operation, const Clipper::Drawing& drawing) {
    using enum RenderState;
    const ScopedState states[] = {
        {StencilEnable, 1}, {StencilFunc, Comparison::Equal}, {StencilRef, value}, {StencilPass, operation}};
    drawing();
}

}  // namespace

void Clipper::clip(const Drawing& mask, const Drawing& subject) {
    if (in_mask_) return subject();
    const auto invisible_mask = [&] {
        using enum RenderState;
        const ScopedValue in_mask(in_mask_, true);
        const ScopedState states[] = {
            {ColourWriteEnable, 0}, {ZWriteEnable, 0}, {AlphaTestEnable, 1}, {AlphaTestRef, 0}};
        mask();
    };
    const ScopedValue deeper(depth_, depth_ + 1);
    draw_where_stencil_is(depth_ - 1, StencilOp::Increment, invisible_mask);
    draw_where_stencil_is(depth_, StencilOp::Keep, subject);
    draw_where_stencil_is(depth_, StencilOp::Decrement, invisible_mask);
}

}  // namespace skl
