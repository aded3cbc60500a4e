#include "runtime/graphics/device.h"

#include <cstring>

#include "runtime/core/reports/console.h"
#include "runtime/platform/dialogs.h"

namespace skl {
namespace {

struct Device {
    std::unique_ptr<GpuDevice> gpu;
    int antialias = 0;
} g_device;

}  // namespace

GpuDevice* Graphics_Device() { return g_device.gpu.get(); }

bool Graphics_OpenDevice(const GpuFactory& factory) {
    std::string error;
    g_device.gpu = factory(error);
    if (!g_device.gpu) {
        Common_MessageBox("Could not create the graphics device: " + error);
        return false;
    }
    const GpuCapabilities& capabilities = g_device.gpu->capabilities();
    g_DebugConsole.Output("Graphics: Using %s device (%s)\n", capabilities.hardware ? "hardware" : "software",
                          capabilities.adapter.c_str());
    return true;
}

void Graphics_CloseDevice() { g_device.gpu.reset(); }

std::unique_ptr<GpuBuffer> Graphics_CreateBuffer(size_t size) {
    if (!g_device.gpu) return nullptr;
    std::unique_ptr<GpuBuffer> buffer = g_device.gpu->create_buffer(size);
    GR_D3D_CheckResult(buffer != nullptr, "GR_D3D_Device->CreateBuffer");
    return buffer;
}

bool GR_D3D_CheckResult(bool succeeded, const char* call, const char* file, int line) {
    if (succeeded) return true;
    const char* name = std::strrchr(file, '/');
    Common_MessageBox(format("Graphics function failed: error: 0x%x\n\nCall: %s at line %d in file %s",
                             g_device.gpu ? g_device.gpu->last_error() : 0, call, line, name ? name : file));
    return false;
}

void Graphics_SetAntialias(int samples) { g_device.antialias = samples & Display_AAMask() ? samples : 0; }
int Graphics_GetAntialias() { return g_device.antialias; }
int Display_AAMask() { return g_device.gpu ? g_device.gpu->capabilities().multisample_mask : 0; }

}  // namespace skl
