#include "runtime/core/reports/console.h"

#include <atomic>
#include <cstdio>
#include <mutex>

#include "runtime/core/reports/console_hook.h"

namespace skl {
namespace {

std::recursive_mutex g_lock;
std::atomic<bool> g_standard_output = true;
std::atomic<bool> g_debugger_output = false;

void write_to(std::FILE* stream, const char* text) {
    std::fputs(text, stream);
    std::fflush(stream);
}

}  // namespace

TConsole g_ReleaseConsole;
TConsole g_DebugConsole;

void TConsole::Output(const char* pattern, ...) {
    char text[4096];
    va_list arguments;
    va_start(arguments, pattern);
    std::vsnprintf(text, sizeof text, pattern, arguments);
    va_end(arguments);

    const std::scoped_lock lock(g_lock);
    if (g_standard_output) write_to(stdout, text);
    if (g_debugger_output) write_to(stderr, text);
    if (listener_) listener_(text);
    g_ConsoleHook(text);
    if (std::FILE* file = file_.empty() ? nullptr : std::fopen(file_.c_str(), "a")) {
        std::fputs(text, file);
        std::fclose(file);
    }
}

void TConsole::SetOutputFile(std::string path) {
    const std::scoped_lock lock(g_lock);
    file_ = std::move(path);
}

void TConsole::SetListener(std::function<void(std::string_view)> listener) {
    const std::scoped_lock lock(g_lock);
    listener_ = std::move(listener);
}

void Console_SetStandardOutput(bool enabled) { g_standard_output = enabled; }
void Console_SetDebuggerOutput(bool enabled) { g_debugger_output = enabled; }

}  // namespace skl
