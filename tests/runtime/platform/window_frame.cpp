#include "tests/runtime/platform/window_frame.h"

#include <X11/Xlib.h>

#include <stdexcept>

namespace skl::test {

WindowFrame::WindowFrame(const std::string& name, void* handle) : connection_(XOpenDisplay(name.c_str())) {
    if (!connection_) throw std::runtime_error("no connection to the X server");
    Display* display = static_cast<Display*>(connection_);
    const Window window = reinterpret_cast<Window>(handle);
    XWindowAttributes inside;
    XGetWindowAttributes(display, window, &inside);
    const Window frame = XCreateSimpleWindow(display, inside.root, 0, 0, inside.width + 2 * kBorder,
                                             inside.height + kTitle + kBorder, 0, 0, 0);
    XReparentWindow(display, window, frame, kBorder, kTitle);
    XMapWindow(display, frame);
    XSync(display, False);
}

WindowFrame::~WindowFrame() { XCloseDisplay(static_cast<Display*>(connection_)); }

}  // namespace skl::test
