// The display mode: fitting the back buffer to the window. The window takes the requests for another size or
// for full screen; the device follows at the start of a later frame, when the window's countdown runs out.
#pragma once

#include "runtime/graphics/display_state.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

// display_reset: the mode is applied at the start of the next frame.
void Display_Reset(int antialias_samples, bool vsync);

// The frame's start: one step of the countdown, with the two functions below.
void Graphics_StepDisplayChange();
void Graphics_ApplyRequestedWindowSize();
// Frees the surfaces, since games make them anew in the new size. The application surface keeps its picture
// unless its antialiasing changes.
void Graphics_SwitchDisplayMode();

// Blending on, the display's own filtering, and all states sent to the device again.
void Graphics_ResetRenderStates();

// Where in the window the application surface is shown.
PixelRect Graphics_GetAppSurfaceRect();

// The display's share of GR_D3D_Init.
void Display_Init(int width, int height, uint32_t flags);

}  // namespace skl
