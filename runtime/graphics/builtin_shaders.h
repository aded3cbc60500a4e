// The shaders that draw while no game shader is current: transform, colour, texture, lighting, fog and the
// alpha test. Each combination is a program of its own, so that a draw pays only for what it uses.
#pragma once

#include "runtime/graphics/input_layout.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

// Chooses by the format and the device-state block, and brings the constants up to date.
BoundShader BuiltinShaders_Bind(GpuDevice& device, const VertexFormat& format);

// They are made again as they are needed.
void BuiltinShaders_Release();

}  // namespace skl
