// Draws the current room, once a frame: its views, the application surface, the GUI and the cursor.
#pragma once

#include <cstdint>

#include "runtime/graphics/display_state.h"

namespace skl {

struct RenderSettings {
    bool surface_enabled = true;  // otherwise the room is drawn straight into the window
    bool surface_was_enabled = true;
    bool draw_surface = true;  // copy it into the window after Post Draw
    PixelSize surface_size_when_disabled{-1, -1};
    int64_t target_time_us = 0;  // spent clearing and releasing targets; the debug overlay resets it
};
RenderSettings& Render_Settings();

// Puts back the settings of the surface and the GUI.
void Render_Reset();

// From the next frame on. Switched on again, the surface has the size that it had.
void Render_EnableApplicationSurface(bool enable);

void DrawRoom();

}  // namespace skl
