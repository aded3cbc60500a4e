// The overlay's version panel with its menu, and the taps that open and work them.
#pragma once

#include "runtime/platform/window.h"

namespace skl {

// The left button was released at this point of the window.
void Debug_OnOverlayTap(ScreenPoint point);
void Debug_ForgetTaps();

void Debug_DrawVersionPanel();

}  // namespace skl
