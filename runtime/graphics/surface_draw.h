// Drawing with a surface, and copying from one. Angles are degrees. A surface that is not live draws nothing.
#pragma once

#include "runtime/graphics/images/bitmap.h"
#include "runtime/graphics/surface.h"

namespace skl {

// With the draw alpha.
void GR_Surface_Draw(int id, float x, float y);
void GR_Surface_DrawExt(int id, float x, float y, float xscale, float yscale, float angle, uint32_t colour,
                        float alpha);
void GR_Surface_DrawStretched(int id, float x, float y, float width, float height, uint32_t colour,
                              float alpha);
// Raises for a surface that is not live.
bool GR_Surface_DrawPart(int id, float left, float top, float width, float height, float x, float y,
                         float xscale, float yscale, uint32_t colour, float alpha);
void GR_Surface_DrawGeneral(int id, float left, float top, float width, float height, float x, float y,
                            float xscale, float yscale, float angle, uint32_t colour1, uint32_t colour2,
                            uint32_t colour3, uint32_t colour4, float alpha);
void GR_Surface_DrawTiled(int id, float x, float y, float xscale, float yscale, bool htiled, bool vtiled,
                          float area_left, float area_top, float area_width, float area_height,
                          uint32_t colour, float alpha);

// Replaces the whole back buffer by the surface, when the device has a short cut for that.
bool GR_Surface_TryCopyToBackBuffer(int id);

// Transparent black outside the surface. Nothing for a surface that is not live or is not Rgba8Unorm.
std::optional<TBitmap> GR_Surface_Screenshot_Part(int id, const PixelRect& area);

}  // namespace skl
