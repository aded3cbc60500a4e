// The device together with all that lives on it.
#pragma once

#include "runtime/graphics/device.h"

namespace skl {

// The white texture, the back buffer and the game's shaders come with it.
bool GR_D3D_CreateDevice(GpuFactory factory);
void GR_D3D_ReleaseDevice();

// Replaces a lost device. Surfaces are lost; textures come back when they are next used.
void GR_D3D_RecreateDevice();

// Replaces the texture that frames are drawn into, and makes all of it the target.
void Display_CreateBackBuffer();

}  // namespace skl
