#include "runtime/platform/display_loss.h"

#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>

namespace skl {
namespace {

// Xlib's own handlers call exit(), which destroys static objects under our running threads. An orderly
// shutdown is out of reach too: it would talk to the server again.
[[noreturn]] int leave(const char* reason) {
    std::fprintf(stderr, "%s\n", reason);
    std::_Exit(1);
}

int on_lost_connection(void*) { leave("The connection to the display was lost"); }
int on_refused_request(void*, void*) { leave("The display refused a request: the window may be gone"); }

template <typename Handler>
void install(void* xlib, const char* setter, Handler handler) {
    if (const auto set = reinterpret_cast<Handler (*)(Handler)>(dlsym(xlib, setter))) set(handler);
}

}  // namespace

void Display_ExitWhenLost() {
    // Loaded by name, as a desktop without X needs no Xlib, and kept loaded so that the handlers stay.
    void* xlib = dlopen("libX11.so.6", RTLD_LAZY);
    if (!xlib) return;
    install(xlib, "XSetIOErrorHandler", on_lost_connection);
    install(xlib, "XSetErrorHandler", on_refused_request);
}

}  // namespace skl
