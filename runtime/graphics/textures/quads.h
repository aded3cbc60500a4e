// Writes textured quads into the vertex batch: of a whole slot (GR_Texture_), or of a page entry (GR_TPE_).
//
// Angles are in radians and turn anticlockwise about (x, y). False means that there was no texture to draw
// with; only page entries make do with a substitute.
#pragma once

#include "runtime/base/vector.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/textures/residency.h"

namespace skl {

// Top-left, top-right, bottom-right, bottom-left.
using QuadCorners = std::array<Point, 4>;

struct QuadTransform {
    float x = 0, y = 0;
    float xscale = 1, yscale = 1;
    float angle = 0;
};

struct QuadRegion {
    float left = 0, top = 0, width = 0, height = 0;
};

struct QuadTiling {
    bool horizontal = true, vertical = true;
    QuadRegion area;
};

// The colours are used as they are.
void GR_Texture_WriteQuad(PlatformTexture* texture, const QuadCorners& corners, const RectF& uv,
                          const QuadColours& colours);

// In white with the draw alpha.
bool GR_Texture_Draw(int slot, float x, float y);
bool GR_Texture_DrawExt(int slot, Point origin, const QuadTransform& at, uint32_t colour, float alpha);
bool GR_Texture_DrawPart(int slot, const QuadRegion& part, const QuadTransform& at, uint32_t colour,
                         float alpha);
bool GR_Texture_DrawGeneral(int slot, const QuadRegion& part, const QuadTransform& at,
                            const QuadColours& colours, float alpha);
// Ignores the angle.
bool GR_Texture_DrawTiled(int slot, Point origin, const QuadTransform& at, const QuadTiling& tiling,
                          uint32_t colour, float alpha);

// Parts are in pixels of the uncropped frame.
bool GR_TPE_Draw(TexturePageEntry* entry, float x, float y);
bool GR_TPE_DrawExt(TexturePageEntry* entry, Point origin, const QuadTransform& at, uint32_t colour,
                    float alpha);
bool GR_TPE_DrawPart(const TexturePageEntry* entry, const QuadRegion& part, const QuadTransform& at,
                     uint32_t colour, float alpha);
bool GR_TPE_DrawGeneral(const TexturePageEntry* entry, const QuadRegion& part, const QuadTransform& at,
                        const QuadColours& colours, float alpha);
bool GR_TPE_DrawPos(const TexturePageEntry* entry, const QuadCorners& corners, uint32_t colour, float alpha);
// Covers what the view shows; ignores the tiling's area and the angle.
bool GR_TPE_DrawTiled(TexturePageEntry* entry, Point origin, const QuadTransform& at,
                      const QuadTiling& tiling, uint32_t colour, float alpha);

}  // namespace skl
