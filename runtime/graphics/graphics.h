// The start and the shutdown of the graphics.
#pragma once

#include "runtime/graphics/device.h"

namespace skl {

// Starts graphics on the main window; the flags are the data file's HeaderFlag bits. False, after a message,
// when no device could be made.
bool GR_D3D_Init(GpuFactory factory, int width, int height, uint32_t flags);

// Frees surfaces, shaders, vertex buffers and formats, releases the device and puts back the first state.
void Graphics_Shutdown();

}  // namespace skl
