#include "runtime/platform/signals.h"

#include <atomic>
#include <csignal>

namespace skl {
namespace {

std::atomic<bool> g_quit_requested = false;

void handle(int signal, void (*handler)(int), int flags) {
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART | flags;
    sigaction(signal, &action, nullptr);
}

}  // namespace

void Signals_SurviveFailedWrites() {
    // A handler, because the programs that we start would inherit SIG_IGN.
    for (const int signal : {SIGPIPE, SIGXFSZ})
        handle(
            signal, [](int) {}, 0);
}

void Signals_TakeAsQuit() {
    for (const int signal : {SIGINT, SIGTERM})
        handle(
            signal, [](int) { g_quit_requested = true; }, SA_RESETHAND);
}

bool Signals_TakeQuitRequest() { return g_quit_requested.exchange(false); }

}  // namespace skl
