// The window's native handle and events. They have a file to themselves because the X11 headers define macros
// such as None.
#include "runtime/platform/sdl_window.h"
#include "runtime/platform/window.h"

// These must come last.
#include <SDL_syswm.h>

#include "runtime/platform/xlib.h"

namespace skl {
namespace {

SDL_SysWMinfo info_of(SDL_Window* window) {
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    if (!window || !SDL_GetWindowWMInfo(window, &info)) info.subsystem = SDL_SYSWM_UNKNOWN;
    return info;
}

void* handle_of(SDL_Window* window) {
    const SDL_SysWMinfo info = info_of(window);
    if (info.subsystem == SDL_SYSWM_X11) return reinterpret_cast<void*>(info.info.x11.window);
    return info.subsystem == SDL_SYSWM_WAYLAND ? info.info.wl.surface : nullptr;
}

// In the display's pixels. Nothing for a window that has just gone.
std::optional<ScreenRect> area_of(Display* display, Window window) {
    XWindowAttributes window_state;
    Window child;
    int left, top;
    if (!SKL_XLIB(XGetWindowAttributes)(display, window, &window_state) ||
        !SKL_XLIB(XTranslateCoordinates)(display, window, window_state.root, 0, 0, &left, &top, &child))
        return std::nullopt;
    return ScreenRect{left, top, left + window_state.width, top + window_state.height};
}

// The window itself, or the outermost of those that a manager has put around it.
Window outermost(Display* display, Window window) {
    Window root, parent = window;
    do {
        window = parent;
        Window* children = nullptr;
        unsigned count;
        if (!SKL_XLIB(XQueryTree)(display, window, &root, &parent, &children, &count)) break;
        if (children) SKL_XLIB(XFree)(children);
    } while (parent != root && parent != None);
    return window;
}

}  // namespace

ScreenRect Window_GetFrameWidths(SDL_Window* window) {
    ScreenRect widths;
    SDL_GetWindowBordersSize(window, &widths.top, &widths.left, &widths.bottom, &widths.right);
    const SDL_SysWMinfo info = info_of(window);
    if (widths != ScreenRect{} || info.subsystem != SDL_SYSWM_X11) return widths;

    // Not every manager tells; the frame is then measured.
    const auto& [display, inside] = info.info.x11;
    const auto inner = area_of(display, inside), outer = area_of(display, outermost(display, inside));
    if (!inner || !outer) return widths;
    return {inner->left - outer->left, inner->top - outer->top, outer->right - inner->right,
            outer->bottom - inner->bottom};
}

void* Window_Handle() { return handle_of(Window_GetSDLOnDesktop()); }

bool Window_IsLost(SDL_Window* window, const SDL_SysWMmsg& message) {
    if (message.subsystem != SDL_SYSWM_X11 || message.msg.x11.event.type != DestroyNotify) return false;
    return window &&
           reinterpret_cast<void*>(message.msg.x11.event.xdestroywindow.window) == handle_of(window);
}

void Window_SettleLoss(const SDL_SysWMmsg& message) {
    const XDestroyWindowEvent& loss = message.msg.x11.event.xdestroywindow;
    XEvent hidden{};
    hidden.xunmap = {.type = UnmapNotify,
                     .serial = loss.serial,
                     .send_event = False,
                     .display = loss.display,
                     .event = loss.event,
                     .window = loss.window,
                     .from_configure = False};
    SKL_XLIB(XPutBackEvent)(loss.display, &hidden);
}

void Window_OnSystemEvent(const SDL_SysWMmsg& message) {
    if (message.subsystem != SDL_SYSWM_X11 || message.msg.x11.event.type != ConfigureNotify) return;
    const XConfigureEvent& event = message.msg.x11.event.xconfigure;
    if (reinterpret_cast<void*>(event.window) == Window_Handle())
        Window_OnServerSize({event.width, event.height});
}

}  // namespace skl
