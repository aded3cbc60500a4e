// The SDL side of the main window. Only for other files of this folder.
#pragma once

#include "runtime/platform/window.h"

struct SDL_Window;
struct SDL_WindowEvent;
struct SDL_SysWMmsg;

namespace skl {

// Null without a real window.
SDL_Window* Window_GetSDL();
// Null too for a window that no display shows.
SDL_Window* Window_GetSDLOnDesktop();

// SDL's video is running, on a driver that shows windows.
bool Video_HasDesktop();

// The event pump keeps the window's state up to date with this.
void Window_OnEvent(const SDL_WindowEvent& event);
void Window_OnSystemEvent(const SDL_SysWMmsg& message);
// Another program has destroyed the window, of which SDL tells nothing.
bool Window_IsLost(SDL_Window* window, const SDL_SysWMmsg& message);
// Must follow, or SDL would wait for ever for the lost window to be hidden before it frees it.
void Window_SettleLoss(const SDL_SysWMmsg& message);
void Window_OnServerSize(ScreenSize size);
// How far the window manager's frame reaches out on each side.
ScreenRect Window_GetFrameWidths(SDL_Window* window);
// After the last waiting event.
void Window_SettleSize();

// The mouse cursor can be seen while one of these lives, even if the game hides it.
class VisibleCursor {
public:
    VisibleCursor();
    ~VisibleCursor();
    VisibleCursor(const VisibleCursor&) = delete;
    VisibleCursor& operator=(const VisibleCursor&) = delete;
};

}  // namespace skl
