#include "runtime/graphics/window_overlay.h"

#include "runtime/graphics/view.h"

namespace skl {

WindowOverlay::WindowOverlay() {
    for (const RenderState state :
         {RenderState::ZTestEnable, RenderState::CullMode, RenderState::FogEnable, RenderState::Lighting}) {
        g_RenderStates.SetRenderState(state, 0);
    }
    g_RenderStates.SetRenderState(RenderState::BlendEnable, 1);
    Graphics_SetMatrix(MatrixType::World, kIdentityMatrix);
    Graphics_SetView2D({.width = static_cast<float>(Graphics_GetWindowWidth()),
                        .height = static_cast<float>(Graphics_GetWindowHeight())});
}

}  // namespace skl
