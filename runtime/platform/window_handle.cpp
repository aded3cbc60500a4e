// The window's native handle and events. They have a file to themselves because the X11 headers define macros
// such as None.
#include "runtime/platform/sdl_window.h"
#include "runtime/platform/window.h"

// This one must come last.
#include <SDL_syswm.h>

namespace skl {

void* Window_Handle() {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    SDL_Window* window = Window_GetSDLOnDesktop();
    if (!window || !SDL_GetWindowWMInfo(window, &info)) return nullptr;
    if (info.subsystem == SDL_SYSWM_X11) return reinterpret_cast<void*>(info.info.x11.window);
    return info.subsystem == SDL_SYSWM_WAYLAND ? info.info.wl.surface : nullptr;
}

void Window_OnSystemEvent(const SDL_SysWMmsg& message) {
    if (message.subsystem != SDL_SYSWM_X11 || message.msg.x11.event.type != ConfigureNotify) return;
    const XConfigureEvent& event = message.msg.x11.event.xconfigure;
    if (reinterpret_cast<void*>(event.window) == Window_Handle())
        Window_OnServerSize({event.width, event.height});
}

}  // namespace skl
