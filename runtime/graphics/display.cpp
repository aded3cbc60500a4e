#include "runtime/graphics/display.h"

#include <algorithm>
#include <utility>

#include "runtime/base/colour.h"
#include "runtime/base/data_flags.h"
#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device_contents.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/render_states.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/bindings.h"

namespace skl {
namespace {

// The desktop may not have carried out a request yet, so the request counts for more than the window.
PixelSize wanted_size() {
    if (Window_IsFullscreen()) return Graphics_GetMonitorSize();
    return Window_GetRequestedSize().value_or(PixelSize{Window_GetClientWidth(), Window_GetClientHeight()});
}

void place_window() {
    const bool fullscreen = Window_IsFullscreen();
    if (fullscreen != g_Display.fullscreen) {
        g_DebugConsole.Output(fullscreen ? "Resizing fullscreen window..." : "Resizing window...");
        Window_Center();
    }
    g_Display.fullscreen = fullscreen;
    if (fullscreen) {
        g_Display.display = Graphics_GetMonitorSize();
    } else {
        Window_KeepOnMonitor();
        Window_ForgetRequestedSize();
    }
}

void Graphics_ApplyDisplayMode() {
    Vsync_State().sleep_fallback = false;
    const PixelSize size = g_Display.back_buffer = wanted_size();
    place_window();
    g_DebugConsole.Output("Resizing swap chain...\n");
    Display_CreateBackBuffer();
    Graphics_SetScreenSize(size.width, size.height);
}

}  // namespace

ScreenPoint Graphics_WindowToPicture(ScreenPoint point) {
    const int width = Window_GetClientWidth(), height = Window_GetClientHeight();
    if (!g_Display.fullscreen || width <= 0 || height <= 0) return point;
    const double x = point.x, y = point.y;
    return {to_int(x * Graphics_GetWindowWidth() / width), to_int(y * Graphics_GetWindowHeight() / height)};
}

void Display_Init(int width, int height, uint32_t flags) {
    g_Display = {.back_buffer = wanted_size(),
                 .display = Graphics_GetMonitorSize(),
                 .fullscreen = Window_IsFullscreen(),
                 .interpolate = (flags & kHeaderInterpolate) != 0,
                 .keep_aspect_ratio = (flags & kHeaderKeepAspectRatio) != 0};
    g_View.screen = {std::min(width, g_Display.back_buffer.width),
                     std::min(height, g_Display.back_buffer.height)};
    Graphics_SetVSync(flags & kHeaderVSync);
}

void Display_Reset(int antialias_samples, bool vsync) {
    Graphics_SetAntialias(antialias_samples & 0xFF);
    Graphics_SetVSync(vsync);
    Window_DisplayChangeCountdown() = 1;
}

void Graphics_StepDisplayChange() {
    int& countdown = Window_DisplayChangeCountdown();
    const bool display_changed = g_Display.fullscreen && Graphics_GetMonitorSize() != g_Display.display;
    if (countdown == 0 && display_changed) countdown = 1;
    if (countdown > 1) {
        Graphics_ApplyRequestedWindowSize();
        --countdown;
    } else if (countdown == 1) {
        Graphics_SwitchDisplayMode();
        countdown = 0;
    }
}

void Graphics_ApplyRequestedWindowSize() {
    if (Window_IsFullscreen() || g_Display.fullscreen) return;
    if (const auto size = Window_GetRequestedSize()) Graphics_SetScreenSize(size->width, size->height);
}

void Graphics_SwitchDisplayMode() {
    // A surface is made for one number of samples.
    const int samples = Graphics_GetAntialias();
    const bool stays = std::exchange(g_Display.antialias, samples) == samples;
    stays ? GR_Surface_FreeAllButApplication() : GR_Surface_LoseAll();
    Graphics_ApplyDisplayMode();
    GR_D3D_Clear(kColourBlack);
    Data_LayerMode() ? g_RenderStates.ApplyAll() : Graphics_ResetRenderStates();
}

void Graphics_ResetRenderStates() {
    if (!Graphics_Device()) return;
    VertexBuilder_Flush();
    DeviceState_Reset();
    g_RenderStates.SetRenderState(RenderState::BlendEnable, true);
    GR_D3D_SetTexture(0, nullptr);
    Graphics_SetTextureInterpolation(g_Display.interpolate);
    g_RenderStates.ApplyAll();
}

PixelRect Graphics_GetAppSurfaceRect() {
    const auto [width, height] = g_Display.back_buffer;
    const ApplicationSurface& surface = GR_Surface_Application();
    if (!g_Display.keep_aspect_ratio || surface.width <= 0 || surface.height <= 0)
        return {0, 0, width, height};
    const auto fitted = [](int side, int64_t numerator, int denominator, int limit) {
        return static_cast<int>(std::min<int64_t>(side * numerator / denominator, limit));
    };
    const int shown_width = fitted(height, surface.width, surface.height, width);
    const int shown_height = fitted(width, surface.height, surface.width, height);
    return {(width - shown_width) / 2, (height - shown_height) / 2, shown_width, shown_height};
}

}  // namespace skl
