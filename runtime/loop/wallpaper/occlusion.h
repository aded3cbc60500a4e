// A live wallpaper rests while other windows hide all of it.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "runtime/platform/window.h"

namespace skl {

struct DesktopWindow {
    ScreenRect bounds;
    bool opaque = true;  // shown, and not translucent
};

// The windows in front of the game's. Without a way to ask the desktop, one that covers everything while the
// game's window is hidden or minimised.
std::vector<DesktopWindow> Wallpaper_WindowsInFront();

struct WallpaperState {
    std::vector<DesktopWindow> (*windows_in_front)() = Wallpaper_WindowsInFront;
    uint64_t frames = 0;
    bool occluded = false;
};

// Whether the window lies on some display, and every such part of it is behind an opaque window.
bool Wallpaper_IsOccluded(const ScreenRect& window, std::span<const ScreenRect> displays,
                          std::span<const DesktopWindow> in_front);

// Once a frame; tests now and then. True while the frame is to be skipped.
bool Wallpaper_SkipFrame(WallpaperState& state);

}  // namespace skl
