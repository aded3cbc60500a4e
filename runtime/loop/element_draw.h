// Draws the elements of a layer other than instances. `area` is the visible part of the room.
#pragma once

#include "runtime/graphics/view.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/layers/layer.h"

namespace skl {

// At the offset of its layer, and at the current drawing depth.
void Layer_DrawElement(const RectF& area, LayerElement& element);

// With its top-left corner at (x, y), wherever the element itself lies.
void Layer_DrawTilemap(const RectF& area, const TilemapElement& tilemap, float x, float y, float depth);

// One tile, in the drawing colour. The frame wraps.
void Tile_Draw(const CBackground& tileset, uint32_t word, int frame, float x, float y, float depth);

}  // namespace skl
