#include "runtime/platform/crash_report.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <charconv>
#include <csignal>
#include <string_view>

namespace skl {
namespace {

constexpr int kMostFrames = 64;

std::string g_file;

// The crash may be an overflow of the normal stack.
alignas(16) char g_handler_stack[1 << 16];

void put(int file, std::string_view text) {
    [[maybe_unused]] const ssize_t written = write(file, text.data(), text.size());
}

// Only calls that are safe in a signal handler.
void Crash_DumpFilter(int signal) {
    int file = open(g_file.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file < 0) file = STDERR_FILENO;
    char number[16];
    put(file, "Crashed with signal ");
    put(file, {number, std::to_chars(number, std::end(number), signal).ptr});
    put(file, "\nBack trace:\n");
    void* frames[kMostFrames];
    backtrace_symbols_fd(frames, backtrace(frames, kMostFrames), file);
    raise(signal);
}

}  // namespace

void Crash_InstallReport(const std::string& file) {
    g_file = file;
    // The first back trace loads a library, which a handler must not do.
    void* frame = nullptr;
    backtrace(&frame, 1);

    const stack_t stack{.ss_sp = g_handler_stack, .ss_flags = 0, .ss_size = sizeof g_handler_stack};
    sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_handler = Crash_DumpFilter;
    action.sa_flags = SA_ONSTACK | SA_RESETHAND;
    for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) sigaction(signal, &action, nullptr);
}

}  // namespace skl
