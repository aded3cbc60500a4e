// The graphics device, and the report of a failed call. What lives on the device is made and released with it
// by device_contents.h.
#pragma once

#include <functional>

#include "runtime/platform/gpu/gpu.h"

namespace skl {

// Makes the device, and another one after a loss. Gives null, and the reason, on failure.
using GpuFactory = std::function<std::unique_ptr<GpuDevice>(std::string& error)>;

// Null while there is none.
GpuDevice* Graphics_Device();

// False, after a message, when no device could be made.
bool Graphics_OpenDevice(const GpuFactory& factory);
void Graphics_CloseDevice();

// Null, after a message, on failure.
std::unique_ptr<GpuBuffer> Graphics_CreateBuffer(size_t size);

// Shows a message for a device call that failed. Gives `succeeded`.
bool GR_D3D_CheckResult(bool succeeded, const char* call, const char* file = __builtin_FILE(),
                        int line = __builtin_LINE());

// The count is for render targets made from now on, and 0 unless the device supports it.
void Graphics_SetAntialias(int samples);
int Graphics_GetAntialias();
int Display_AAMask();

}  // namespace skl
