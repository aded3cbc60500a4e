// The passes over the current room's layers, from the deepest to the nearest. Each visible layer is opened
// with its effect, its shader and its begin script, and closed in the opposite order.
#pragma once

#include "runtime/graphics/view.h"
#include "runtime/world/objects/event.h"

namespace skl {

// Draws all elements, which for instances means their Draw event or else their sprite.
void Room_DrawLayers(const RectF& area);

// Performs one of the other draw events on the visible instances.
void Draw_RunLayerEvent(const RectF& area, DrawEvent event);

// With `clear_first` it clears the target just before the first Pre Draw event; true when it did.
bool Draw_RunPreDrawEvent(const RectF& area, bool clear_first);

void Draw_ClearToWindowColour();

}  // namespace skl
