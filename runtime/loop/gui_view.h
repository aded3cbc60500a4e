// The coordinates in which the Draw GUI events draw, and their mapping to the window.
#pragma once

#include <optional>

#include "runtime/base/vector.h"
#include "runtime/graphics/view.h"

namespace skl {

struct GuiState {
    int width = -1, height = -1;  // negative: that of the application surface
    // A maximised GUI covers the window, bars included, at a fixed scale.
    bool maximised = false;
    float xscale = 1, yscale = 1;
    std::optional<float> xoffset, yoffset;
    bool drawing = false;  // during the three GUI events
};
GuiState& Gui_State();

// The later of the two holds.
void Gui_SetSize(int width, int height);
void Gui_Maximise(float xscale, float yscale, std::optional<float> xoffset, std::optional<float> yoffset);

// The window in GUI coordinates.
RectF Gui_VisibleArea();

// Loads the GUI's view matrix; the second also the viewport and the projection.
void Draw_ApplyGUIView();
void Draw_ResetGUIView();
// Under the GUI's projection: one unit is a pixel of the window.
void Draw_ApplyWindowView();

Point Graphics_WindowToGUI(float x, float y);

}  // namespace skl
