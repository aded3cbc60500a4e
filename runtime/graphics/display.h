// The display mode: the sizes of window and back buffer, full screen, and changes to them, which are
// requested at any time and applied at the start of a later frame.
#pragma once

#include <optional>

#include "runtime/platform/gpu/gpu.h"

namespace skl {

struct PixelSize {
    int width = 640, height = 480;

    bool operator==(const PixelSize&) const = default;
};

struct DisplayState {
    PixelSize client;  // of the window, as last applied; the back-buffer texture has this size
    PixelSize back_buffer;
    PixelSize display;
    PixelSize windowed;                         // to return to from full screen
    std::optional<PixelSize> startup_windowed;  // of a game that started in full screen
    std::optional<PixelSize> requested;
    bool keep_position = false;  // the next change does not centre the window
    bool fullscreen_requested = false;
    bool fullscreen_active = false;
    bool interpolate = false;
    bool keep_aspect_ratio = false;
    uint32_t flags = 0;
    int change_countdown = 0;  // frames until the mode is applied; at 1 nothing is presented
};
DisplayState& Display_State();

inline int Display_GetWidth() { return Display_State().display.width; }
inline int Display_GetHeight() { return Display_State().display.height; }
inline int Graphics_GetWindowWidth() { return Display_State().client.width; }
inline int Graphics_GetWindowHeight() { return Display_State().client.height; }
PixelSize Graphics_GetMonitorSize();

// Requests.
void Display_RequestSize(int width, int height);
void Display_RequestFullscreen(bool fullscreen);
void Display_Reset(int antialias_samples, bool vsync);
// The user has dragged the window to this size.
void Display_OnWindowResized(int width, int height);

// The frame's start: one step of the countdown, with the two functions below.
void Graphics_StepDisplayChange();
void Graphics_ApplyRequestedWindowSize();
// Frees every surface.
void Graphics_SwitchDisplayMode();

// Where in the window the application surface is shown.
PixelRect Graphics_GetAppSurfaceRect();

// The display's share of GR_D3D_Init.
void Display_Init(int width, int height, uint32_t flags);

}  // namespace skl
