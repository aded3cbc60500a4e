// The debug overlay: timing bars, the frame rate and the panels, drawn over each frame in window pixels.
#pragma once

#include "runtime/data/launch_options.h"
#include "runtime/platform/window.h"

namespace skl {

// With the three that LaunchOptions names, the bits of g_Launch.debug_overlay_flags.
inline constexpr uint32_t kOverlayVersionPanel = 0x1, kOverlayMenu = 0x8, kOverlayTextureGroups = 0x80;

inline bool Debug_OverlayShows(uint32_t flag) { return (g_Launch.debug_overlay_flags & flag) != 0; }
inline void Debug_ShowInOverlay(uint32_t flags, bool shown) {
    g_Launch.debug_overlay_flags =
        shown ? g_Launch.debug_overlay_flags | flags : g_Launch.debug_overlay_flags & ~flags;
}

// That of the window: a game's own pixels may be larger or smaller.
ScreenSize Debug_OverlaySize();

// At the end of every rendered frame, whatever is shown: it also measures the real frame rate.
void Debug_DrawOverlay();

void Debug_FreeOverlay();

}  // namespace skl
