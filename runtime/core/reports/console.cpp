#include "runtime/core/reports/console.h"

#include <atomic>
#include <cstdio>
#include <mutex>

#include "runtime/core/reports/console_hook.h"
#include "runtime/core/reports/file_errors.h"

namespace skl {
namespace {

std::recursive_mutex g_lock;
std::atomic<bool> g_standard_output = true;
std::atomic<bool> g_debugger_output = false;

void write_to(std::FILE* stream, const char* text) {
    std::fputs(text, stream);
    std::fflush(stream);
}

bool append_to(const std::string& file, const char* text) {
    std::FILE* stream = std::fopen(file.c_str(), "a");
    if (!stream) return false;
    const bool written = std::fputs(text, stream) >= 0;
    return std::fclose(stream) == 0 && written;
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
    if (file_.empty() || append_to(file_, text)) return;
    Report_UnwrittenFile(file_);
    file_.clear();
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
