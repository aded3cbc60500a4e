// What part of the target is drawn into and what part of the world it shows: the game's screen size, the
// viewport, the default two-dimensional view with its culling rectangle, the drawing depth, and clearing.
#pragma once

#include "runtime/base/matrix.h"
#include "runtime/base/rect.h"
#include "runtime/graphics/display_state.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

inline constexpr float kMaxDrawDepth = 16000;

struct ViewArea {
    float x = 0, y = 0, width = 0, height = 0;
    float angle = 0;  // degrees
};

struct ViewState {
    PixelSize screen{640, 480};  // the size at which the room is drawn
    PixelRect viewport;          // as Graphics_SetViewport left it
    PixelRect device_viewport;   // as the device has it
    ViewArea area;               // cameras write it too
    RectF bounds;                // what is visible, in room coordinates
    bool culling_suspended = false;
    float depth = 0;  // the z of all that is drawn
};
inline ViewState g_View;

// Limited to kMaxDrawDepth either way.
void Graphics_SetDepth(float depth);

// Limited to the window's size. A change resets viewport and view.
void Graphics_SetScreenSize(int width, int height);
inline PixelSize Graphics_GetScreenSize() { return g_View.screen; }

void Graphics_SetViewport(const PixelRect& area);
// Only on the device, and without drawing the batch first.
void GR_D3D_SetViewport(const PixelRect& area);

// With y growing downwards. From kMaxDrawDepth in front of the room it shows every drawing depth.
Matrix Graphics_OrthoProjection(float width, float height);
// Sets only the view and projection matrices.
void Graphics_SetView2D(const ViewArea& area);
// Sets only the culling rectangle.
void Graphics_UpdateViewBounds(const ViewArea& area);
// Both, and remembers the area.
void Graphics_SetViewArea(const ViewArea& area);

// Viewport and view for a target of this size, one unit to a pixel.
void Graphics_ShowPixels(PixelSize size);

enum ClearFlags : int { kClearColour = 1, kClearDepthStencil = 2, kClearAll = 3 };

// Clears the viewport of every bound target. The colour's top byte is its alpha.
void GR_D3D_Clear(uint32_t colour, int flags = kClearAll);

}  // namespace skl
