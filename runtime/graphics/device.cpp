#include "runtime/graphics/device.h"

#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/builtin_shaders.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/lights.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/graphics/transforms.h"
#include "runtime/graphics/vertex_buffer.h"
#include "runtime/platform/dialogs.h"

namespace skl {
namespace {

struct Device {
    GpuFactory factory;
    std::unique_ptr<GpuDevice> gpu;
    int antialias = 0;
    int white_pixel = kNoTexture;
} state;

bool GR_D3D_CreateDevice() {
    std::string error;
    state.gpu = state.factory(error);
    if (!state.gpu) {
        Common_MessageBox("Could not create the graphics device: " + error);
        return false;
    }
    const GpuCapabilities& capabilities = state.gpu->capabilities();
    g_DebugConsole.Output("Graphics: Using %s device (%s)\n", capabilities.hardware ? "hardware" : "software",
                          capabilities.adapter.c_str());
    GR_D3D_SetMaxTextureSize(capabilities.max_texture_side);
    GR_D3D_CreateWhiteTexture();
    Display_CreateBackBuffer();
    NativeShader_RecreateAll();
    DeviceState_MarkDirty(kDirtyEverything);
    return true;
}

void GR_D3D_ReleaseDevice() {
    VertexBuilder_Discard();
    GR_Surface_LoseAll();
    GR_D3D_FreeDefaultTextures();
    GR_D3D_FlushAllTextures(true);
    VertexBuffer_ReleaseDeviceBuffers();
    BuiltinShaders_Release();
    NativeShader_ReleaseAll();
    state.gpu.reset();
}

}  // namespace

GpuDevice* Graphics_Device() { return state.gpu.get(); }

bool GR_D3D_Init(GpuFactory factory, int width, int height, uint32_t flags) {
    Graphics_Shutdown();
    GR_Texture_FreeAll();
    state.factory = std::move(factory);
    Display_Init(width, height, flags);
    if (!GR_D3D_CreateDevice()) return false;

    Graphics_SetMatrix(MatrixType::World, kIdentityMatrix);
    Graphics_ResetRenderStates();
    Graphics_ShowPixels(Display_State().back_buffer);
    GR_D3D_Clear(kColourBlack);
    state.white_pixel = GR_Texture_CreateFromBitmap(TBitmap(1, 1, kColourWhite | kAlphaMask));
    return true;
}

void Graphics_Shutdown() {
    VertexBuilder_Discard();
    Effects_Shutdown();
    Surfaces_Reset();
    GR_Texture_Free(state.white_pixel);
    GR_D3D_ReleaseDevice();

    Shader_FreeAll();
    VertexBuffer_FreeAll();
    VertexFormat_Reset();
    Transforms_Reset();
    Lights_Reset();
    Present_Reset();
    DeviceState_Reset();
    g_RenderStates = {};
    g_GraphicsCounters = {};
    g_View = {};
    Display_State() = {};
    state = {};
}

void GR_D3D_RecreateDevice() {
    GR_D3D_ReleaseDevice();
    GR_D3D_CreateDevice();
}

std::unique_ptr<GpuBuffer> Graphics_CreateBuffer(size_t size) {
    if (!state.gpu) return nullptr;
    std::unique_ptr<GpuBuffer> buffer = state.gpu->create_buffer(size);
    GR_D3D_CheckResult(buffer != nullptr, "GR_D3D_Device->CreateBuffer");
    return buffer;
}

bool GR_D3D_CheckResult(bool succeeded, const char* call, const char* file, int line) {
    if (succeeded) return true;
    const char* name = std::strrchr(file, '/');
    Common_MessageBox(format("Graphics function failed: error: 0x%x\n\nCall: %s at line %d in file %s",
                             state.gpu ? state.gpu->last_error() : 0, call, line, name ? name : file));
    return false;
}

PlatformTexture* Graphics_WhitePixel() {
    const TextureSlot* slot = GR_Texture_GetSlot(state.white_pixel);
    return slot ? slot->texture : nullptr;
}

void Graphics_SetAntialias(int samples) { state.antialias = samples & Display_AAMask() ? samples : 0; }
int Graphics_GetAntialias() { return state.antialias; }
int Display_AAMask() { return state.gpu ? state.gpu->capabilities().multisample_mask : 0; }

}  // namespace skl
