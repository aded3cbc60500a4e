// What the device samples and what it draws into: the textures of the eight stages, the stack of render
// targets, and the two textures that stand in where there is none.
#pragma once

#include "runtime/graphics/textures/platform_texture.h"

namespace skl {

// Null binds the white texture. Stages outside 0 to 7 are ignored.
void GR_D3D_SetTexture(int stage, PlatformTexture* texture);
// Unless forced, refuses a texture that is being drawn into.
void GR_D3D_BindStageTexture(int stage, PlatformTexture* texture, bool force);
void GR_D3D_ResetStageTextures();
PlatformTexture* GR_D3D_GetStageTexture(int stage);
// The stages that show it go back to white.
void GR_D3D_RemoveFromStages(const PlatformTexture* texture);

// False when eight levels are open already.
bool GR_D3D_PushTargets();
void GR_D3D_PopTargets();
// Back to the first level, without telling the device.
void GR_D3D_CloseTargetLevels();
// Slot 0 also supplies the depth buffer. False for a slot outside 0 to 3.
bool GR_D3D_SetRenderTarget(int slot, PlatformTexture* texture);
PlatformTexture* GR_D3D_GetRenderTarget(int slot);
void GR_D3D_ApplyRenderTargets();
// These two look at every open level.
bool GR_D3D_IsRenderTarget(const PlatformTexture* texture);
void GR_D3D_RemoveFromTargets(PlatformTexture* texture);

// The white texture, and the texture that frames are drawn into.
void GR_D3D_CreateWhiteTexture();
void GR_D3D_CreateBackBufferTexture(int width, int height);  // replaces the one before
// Also closes all levels of render targets.
void GR_D3D_FreeDefaultTextures();
PlatformTexture* GR_D3D_GetBackBufferTexture();

}  // namespace skl
