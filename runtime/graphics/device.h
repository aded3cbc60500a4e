// The graphics device: its creation, loss and release, and the report of a failed call.
#pragma once

#include <functional>

#include "runtime/base/hook.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

// Makes the device, and another one after a loss. Gives null, and the reason, on failure.
using GpuFactory = std::function<std::unique_ptr<GpuDevice>(std::string& error)>;

// Null while there is none.
GpuDevice* Graphics_Device();

// Starts graphics on the main window; the flags are the data file's HeaderFlag bits. False, after a message,
// when no device could be made.
bool GR_D3D_Init(GpuFactory factory, int width, int height, uint32_t flags);

// Frees surfaces, shaders, vertex buffers and formats, releases the device and puts back the first state.
void Graphics_Shutdown();

// Replaces a lost device. Surfaces are lost; textures come back when they are next used.
void GR_D3D_RecreateDevice();

// Null, after a message, on failure.
std::unique_ptr<GpuBuffer> Graphics_CreateBuffer(size_t size);

// Shows a message for a device call that failed. Gives `succeeded`.
bool GR_D3D_CheckResult(bool succeeded, const char* call, const char* file = __builtin_FILE(),
                        int line = __builtin_LINE());

// The count is for render targets made from now on, and 0 unless the device supports it.
void Graphics_SetAntialias(int samples);
int Graphics_GetAntialias();
int Display_AAMask();

// Set by the shell.
struct GraphicsHooks {
    Hook<void()> overlay_draw;
};
inline GraphicsHooks g_GraphicsHooks;

}  // namespace skl
