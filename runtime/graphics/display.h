// The display mode: fitting the back buffer to the window. The window takes the requests for another size or
// for full screen; the device follows at the start of a later frame, when the window's countdown runs out.
#pragma once

#include "runtime/platform/gpu/gpu.h"
#include "runtime/platform/window.h"

namespace skl {

using PixelSize = ScreenSize;

// As of the last change of mode.
struct DisplayState {
    PixelSize back_buffer{640, 480};
    PixelSize display{640, 480};
    int antialias = 0;
    bool fullscreen = false;
    bool interpolate = false;
    bool keep_aspect_ratio = false;
};
DisplayState& Display_State();

inline int Display_GetWidth() { return Display_State().display.width; }
inline int Display_GetHeight() { return Display_State().display.height; }
inline int Graphics_GetWindowWidth() { return Display_State().back_buffer.width; }
inline int Graphics_GetWindowHeight() { return Display_State().back_buffer.height; }
inline PixelSize Graphics_GetMonitorSize() { return Display_GetBounds().size(); }

// display_reset: the mode is applied at the start of the next frame.
void Display_Reset(int antialias_samples, bool vsync);

// The frame's start: one step of the countdown, with the two functions below.
void Graphics_StepDisplayChange();
void Graphics_ApplyRequestedWindowSize();
// Surfaces outlive it unless their antialiasing changes with it.
void Graphics_SwitchDisplayMode();

// Where in the window the application surface is shown.
PixelRect Graphics_GetAppSurfaceRect();

// The display's share of GR_D3D_Init.
void Display_Init(int width, int height, uint32_t flags);
// Replaces the texture that frames are drawn into, and makes all of it the target.
void Display_CreateBackBuffer();

}  // namespace skl
