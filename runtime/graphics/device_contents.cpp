#include "runtime/graphics/device_contents.h"

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/builtin_shaders.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/vertex_buffer.h"

namespace skl {
namespace {

GpuFactory g_factory;

}  // namespace

bool GR_D3D_CreateDevice(GpuFactory factory) {
    g_factory = std::move(factory);
    if (!Graphics_OpenDevice(g_factory)) return false;
    GR_D3D_SetMaxTextureSize(Graphics_Device()->capabilities().max_texture_side);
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
    GR_D3D_LoseAllTextures();
    VertexBuffer_ReleaseDeviceBuffers();
    BuiltinShaders_Release();
    NativeShader_ReleaseAll();
    Graphics_CloseDevice();
    g_factory = nullptr;
}

void GR_D3D_RecreateDevice() {
    GpuFactory factory = std::move(g_factory);
    GR_D3D_ReleaseDevice();
    GR_D3D_CreateDevice(std::move(factory));
}

void Display_CreateBackBuffer() {
    const auto [width, height] = g_Display.back_buffer;
    GR_D3D_CreateBackBufferTexture(width, height);
    GR_D3D_SetRenderTarget(0, GR_D3D_GetBackBufferTexture());
    Graphics_SetViewport({0, 0, width, height});
}

}  // namespace skl
