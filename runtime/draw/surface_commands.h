// Surfaces as scripts handle them: misuse raises, and an attached debugger is told what happened.
#pragma once

#include "runtime/graphics/surface.h"

namespace skl {

// Raises and gives false for a surface that does not exist.
bool Surface_Require(int surface);

int Surface_Create(int width, int height, SurfaceFormat format = SurfaceFormat::Rgba8Unorm);
void Surface_Free(int surface);

// The application surface takes its new size at the start of the next frame.
bool Surface_Resize(int surface, int width, int height);

// Without blending.
void Surface_Copy(int destination, int x, int y, int source, const PixelRect& part);

}  // namespace skl
