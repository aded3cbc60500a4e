// The display mode, as of its last change. display.h changes it.
#pragma once

#include "runtime/platform/window.h"

namespace skl {

using PixelSize = ScreenSize;

struct DisplayState {
    PixelSize back_buffer{640, 480};
    PixelSize display{640, 480};
    int antialias = 0;
    bool fullscreen = false;
    bool interpolate = false;
    bool keep_aspect_ratio = false;
};
inline DisplayState g_Display;

inline int Display_GetWidth() { return g_Display.display.width; }
inline int Display_GetHeight() { return g_Display.display.height; }
inline int Graphics_GetWindowWidth() { return g_Display.back_buffer.width; }
inline int Graphics_GetWindowHeight() { return g_Display.back_buffer.height; }
inline PixelSize Graphics_GetMonitorSize() { return Display_GetBounds().size(); }

// In full screen, a manager may keep the window at another size than the picture, which is stretched then.
ScreenPoint Graphics_WindowToPicture(ScreenPoint point);

}  // namespace skl
