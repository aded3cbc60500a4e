#include "tests/runtime/platform/tiling_manager.h"

#include <X11/Xlib.h>

#include <chrono>
#include <stdexcept>

namespace skl::test {
namespace {

// A refusal is told with the size that stays.
void refuse(Display* display, Window window) {
    XEvent event{};
    event.type = ConfigureNotify;
    event.xconfigure.event = event.xconfigure.window = window;
    event.xconfigure.width = TilingManager::kWidth;
    event.xconfigure.height = TilingManager::kHeight;
    XSendEvent(display, window, False, StructureNotifyMask, &event);
}

}  // namespace

TilingManager::TilingManager(const std::string& name) {
    Display* display = XOpenDisplay(name.c_str());
    if (!display) throw std::runtime_error("no connection to the X server");
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });  // a window may go before it gets its answer
    XSelectInput(display, DefaultRootWindow(display), SubstructureRedirectMask);
    XSync(display, False);
    thread_ = std::thread([this, display] { run(display); });
}

TilingManager::~TilingManager() {
    stopping_ = true;
    thread_.join();
}

void TilingManager::run(void* connection) const {
    Display* display = static_cast<Display*>(connection);
    for (; !stopping_; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        while (XPending(display) > 0) {
            XEvent event;
            XNextEvent(display, &event);
            if (event.type == MapRequest) {
                XMoveResizeWindow(display, event.xmaprequest.window, 0, 0, kWidth, kHeight);
                XMapWindow(display, event.xmaprequest.window);
            }
            if (event.type == ConfigureRequest) refuse(display, event.xconfigurerequest.window);
        }
    }
    XCloseDisplay(display);
}

}  // namespace skl::test
