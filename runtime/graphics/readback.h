// Moving pixels between memory and textures, and from one texture to another. The batch is drawn first.
#pragma once

#include "runtime/platform/gpu/gpu.h"

namespace skl {

struct PlatformTexture;

// Packed rows in the texture's format; what lies outside the texture is zero. Empty when all of the area
// does, or when it is larger than any texture.
Bytes GR_Texture_ReadPixels(PlatformTexture* texture, const PixelRect& area);

// From the back buffer, whose format is Rgba8Unorm.
Bytes GR_Screen_ReadPixels(const PixelRect& area);

// The pixel with its alpha in the top byte, or 0 outside the back buffer.
uint32_t Graphics_GetPixel(int x, int y);

// Does nothing when there are too few pixels for the area.
void GR_Texture_WritePixels(ByteView pixels, PlatformTexture* texture, const PixelRect& area);

// Draws a region of the source with the current render states. The caller has made the destination the
// target.
void GR_Texture_CopyRegion(const PlatformTexture& destination, int x, int y, PlatformTexture& source,
                           const PixelRect& region);

}  // namespace skl
