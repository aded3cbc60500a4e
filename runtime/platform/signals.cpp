#include "runtime/platform/signals.h"

#include <atomic>
#include <csignal>
#include <ctime>

namespace skl {
namespace {

std::atomic<bool> g_quit_requested = false;
std::atomic<time_t> g_first_request = 0;

void handle(int signal, void (*handler)(int)) {
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART;
    sigaction(signal, &action, nullptr);
}

// Whoever has waited in vain and asks again ends the process. But `timeout` asks twice at once.
void request_quit(int signal) {
    constexpr time_t kSecondsToWait = 1;
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    time_t first = 0;
    if (!g_first_request.compare_exchange_strong(first, now.tv_sec) && now.tv_sec - first > kSecondsToWait) {
        std::signal(signal, SIG_DFL);
        std::raise(signal);
    }
    g_quit_requested = true;
}

}  // namespace

void Signals_SurviveFailedWrites() {
    // A handler, because the programs that we start would inherit SIG_IGN.
    for (const int signal : {SIGPIPE, SIGXFSZ}) handle(signal, [](int) {});
}

void Signals_TakeAsQuit() {
    g_first_request = 0;
    for (const int signal : {SIGINT, SIGTERM}) handle(signal, request_quit);
}

bool Signals_TakeQuitRequest() { return g_quit_requested.exchange(false); }

}  // namespace skl
