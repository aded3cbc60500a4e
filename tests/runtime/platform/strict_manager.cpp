#include "tests/runtime/platform/strict_manager.h"

#include <X11/Xlib.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>

namespace skl::test {

StrictManager::StrictManager(const std::string& name, ScreenSize largest) : largest_(largest) {
    Display* display = XOpenDisplay(name.c_str());
    if (!display) throw std::runtime_error("no connection to the X server");
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });  // a window may go before it gets its answer
    XSelectInput(display, DefaultRootWindow(display), SubstructureRedirectMask);
    XSync(display, False);
    thread_ = std::thread([this, display] { run(display); });
}

StrictManager::~StrictManager() {
    stopping_ = true;
    thread_.join();
}

void StrictManager::resize(void* connection, unsigned long window, ScreenSize wanted) const {
    Display* display = static_cast<Display*>(connection);
    const ScreenSize size{std::min(wanted.width, largest_.width), std::min(wanted.height, largest_.height)};
    XResizeWindow(display, window, size.width, size.height);
    // The server tells only of a change, but the window waits for an answer.
    XEvent event{};
    event.type = ConfigureNotify;
    event.xconfigure.event = event.xconfigure.window = window;
    event.xconfigure.width = size.width;
    event.xconfigure.height = size.height;
    XSendEvent(display, window, False, StructureNotifyMask, &event);
}

void StrictManager::run(void* connection) const {
    Display* display = static_cast<Display*>(connection);
    for (; !stopping_; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        while (XPending(display) > 0) {
            XEvent event;
            XNextEvent(display, &event);
            if (event.type == MapRequest) {
                const Window window = event.xmaprequest.window;
                XWindowAttributes state;
                if (XGetWindowAttributes(display, window, &state))
                    resize(display, window, {state.width, state.height});
                XMapWindow(display, window);
            }
            if (event.type == ConfigureRequest) {
                const XConfigureRequestEvent& request = event.xconfigurerequest;
                resize(display, request.window, {request.width, request.height});
            }
        }
    }
    XCloseDisplay(display);
}

}  // namespace skl::test
