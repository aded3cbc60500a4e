#include "runtime/graphics/display.h"

#include <algorithm>
#include <utility>

#include "runtime/base/colour.h"
#include "runtime/base/data_flags.h"
#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/render_states.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/bindings.h"

namespace skl {
namespace {

DisplayState state;

// The desktop may not have carried out a request yet, so the request counts for more than the window.
PixelSize wanted_size() {
    if (Window_IsFullscreen()) return Graphics_GetMonitorSize();
    return Window_GetRequestedSize().value_or(PixelSize{Window_GetClientWidth(), Window_GetClientHeight()});
}

void place_window() {
    const bool fullscreen = Window_IsFullscreen();
    if (fullscreen != state.fullscreen) {
        g_DebugConsole.Output(fullscreen ? "Resizing fullscreen window..." : "Resizing window...");
        Window_Center();
    }
    state.fullscreen = fullscreen;
    if (fullscreen) {
        state.display = Graphics_GetMonitorSize();
    } else {
        Window_KeepOnMonitor();
        Window_ForgetRequestedSize();
    }
}

void Graphics_ApplyDisplayMode() {
    Vsync_State().sleep_fallback = false;
    const PixelSize size = state.back_buffer = wanted_size();
    place_window();
    g_DebugConsole.Output("Resizing swap chain...\n");
    Display_CreateBackBuffer();
    Graphics_SetScreenSize(size.width, size.height);
}

}  // namespace

DisplayState& Display_State() { return state; }

void Display_Init(int width, int height, uint32_t flags) {
    state = {.back_buffer = wanted_size(),
             .display = Graphics_GetMonitorSize(),
             .fullscreen = Window_IsFullscreen(),
             .interpolate = (flags & kHeaderInterpolate) != 0,
             .keep_aspect_ratio = (flags & kHeaderKeepAspectRatio) != 0};
    g_View.screen = {std::min(width, state.back_buffer.width), std::min(height, state.back_buffer.height)};
    Graphics_SetVSync(flags & kHeaderVSync);
}

void Display_CreateBackBuffer() {
    const auto [width, height] = state.back_buffer;
    GR_D3D_CreateBackBufferTexture(width, height);
    GR_D3D_SetRenderTarget(0, GR_D3D_GetBackBufferTexture());
    Graphics_SetViewport({0, 0, width, height});
}

void Display_Reset(int antialias_samples, bool vsync) {
    Graphics_SetAntialias(antialias_samples & 0xFF);
    Graphics_SetVSync(vsync);
    Window_DisplayChangeCountdown() = 1;
}

void Graphics_StepDisplayChange() {
    int& countdown = Window_DisplayChangeCountdown();
    if (countdown > 1) {
        Graphics_ApplyRequestedWindowSize();
        --countdown;
    } else if (countdown == 1) {
        Graphics_SwitchDisplayMode();
        countdown = 0;
    }
}

void Graphics_ApplyRequestedWindowSize() {
    if (Window_IsFullscreen() || state.fullscreen) return;
    if (const auto size = Window_GetRequestedSize()) Graphics_SetScreenSize(size->width, size->height);
}

void Graphics_SwitchDisplayMode() {
    // Surfaces are made for one number of samples.
    const int samples = Graphics_GetAntialias();
    const bool stay = std::exchange(state.antialias, samples) == samples;
    stay ? GR_Surface_ReleaseAllTargets() : GR_Surface_LoseAll();
    Graphics_ApplyDisplayMode();
    GR_D3D_Clear(kColourBlack);
    Data_LayerMode() ? g_RenderStates.ApplyAll() : Graphics_ResetRenderStates();
}

PixelRect Graphics_GetAppSurfaceRect() {
    const auto [width, height] = state.back_buffer;
    const ApplicationSurface& surface = GR_Surface_Application();
    if (!state.keep_aspect_ratio || surface.width <= 0 || surface.height <= 0) return {0, 0, width, height};
    const auto fitted = [](int side, int64_t numerator, int denominator, int limit) {
        return static_cast<int>(std::min<int64_t>(side * numerator / denominator, limit));
    };
    const int shown_width = fitted(height, surface.width, surface.height, width);
    const int shown_height = fitted(width, surface.height, surface.width, height);
    return {(width - shown_width) / 2, (height - shown_height) / 2, shown_width, shown_height};
}

}  // namespace skl
