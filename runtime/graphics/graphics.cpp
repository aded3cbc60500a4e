#include "runtime/graphics/graphics.h"

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device_contents.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/lights.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/graphics/transforms.h"
#include "runtime/graphics/vertex_buffer.h"

namespace skl {
namespace {

int g_white_pixel = kNoTexture;

}  // namespace

bool GR_D3D_Init(GpuFactory factory, int width, int height, uint32_t flags) {
    Graphics_Shutdown();
    GR_Texture_FreeAll();
    Display_Init(width, height, flags);
    if (!GR_D3D_CreateDevice(std::move(factory))) return false;

    Graphics_SetMatrix(MatrixType::World, kIdentityMatrix);
    Graphics_ResetRenderStates();
    Graphics_ShowPixels(g_Display.back_buffer);
    GR_D3D_Clear(kColourBlack);
    g_white_pixel = GR_Texture_CreateFromBitmap(TBitmap(1, 1, kColourWhite | kAlphaMask));
    return true;
}

void Graphics_Shutdown() {
    VertexBuilder_Discard();
    Effects_Shutdown();
    Surfaces_Reset();
    GR_Texture_Free(std::exchange(g_white_pixel, kNoTexture));
    GR_D3D_ReleaseDevice();

    Shader_FreeAll();
    VertexBuffer_FreeAll();
    VertexFormat_Reset();
    Transforms_Reset();
    Lights_Reset();
    Present_Reset();
    DeviceState_Reset();
    Graphics_SetAntialias(0);
    g_RenderStates = {};
    g_GraphicsCounters = {};
    g_View = {};
    g_Display = {};
}

PlatformTexture* Graphics_WhitePixel() {
    const TextureSlot* slot = GR_Texture_GetSlot(g_white_pixel);
    return slot ? slot->texture : nullptr;
}

}  // namespace skl
