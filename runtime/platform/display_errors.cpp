#include "runtime/platform/display_errors.h"

#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <set>
#include <utility>

#include "runtime/base/text.h"

// This one must come last.
#include "runtime/platform/xlib.h"

namespace skl {
namespace {

struct Refusals {
    void (*report)(const std::string& refusal) = nullptr;
    std::set<std::pair<int, int>> reported;  // the error's code and the request's
};

// The driver's threads talk to the server too.
std::mutex g_lock;
Refusals g_refusals;

// Xlib's own handler calls exit(), which destroys static objects under our running threads. An orderly
// shutdown is out of reach too: it would talk to the server again.
int on_lost_connection(Display*) {
    std::fputs("The connection to the display was lost\n", stderr);
    std::_Exit(1);
}

int on_refused_request(Display* display, XErrorEvent* error) {
    const std::scoped_lock lock(g_lock);
    if (!g_refusals.reported.emplace(error->error_code, error->request_code).second) return 0;
    char reason[256] = "";
    SKL_XLIB(XGetErrorText)(display, error->error_code, reason, sizeof reason);
    g_refusals.report(format("The display refused request %d: %s\n", error->request_code, reason));
    return 0;
}

}  // namespace

void Display_HandleErrors(void (*report)(const std::string& refusal)) {
    {
        const std::scoped_lock lock(g_lock);
        g_refusals = {report, {}};
    }
    const auto set_fatal = SKL_XLIB(XSetIOErrorHandler);
    const auto set_other = SKL_XLIB(XSetErrorHandler);
    if (!set_fatal || !set_other) return;
    set_fatal(on_lost_connection);
    set_other(on_refused_request);
}

}  // namespace skl
