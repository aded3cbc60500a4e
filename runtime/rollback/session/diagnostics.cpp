#include "runtime/rollback/session/diagnostics.h"

#include <cstdio>
#include <cstdlib>

#include "runtime/core/reports/error.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/dialogs.h"
#include "runtime/platform/process.h"

namespace skl {
namespace {

// Null while the log is off, and when its file cannot be made.
std::FILE* open_log() {
    if (!Tolv_EnvFlag("tolv_log")) return nullptr;
    if (!Tolv_EnvFlag("tolv_log_file")) return stdout;
    return std::fopen(format("log-%d.log", Process_GetId()).c_str(), "w");
}

}  // namespace

bool Tolv_EnvFlag(const char* name) {
    const std::string value = Support_GetEnv(name).value_or("");
    return std::strtol(value.c_str(), nullptr, 10) != 0 || equals_ignoring_case(value, "true");
}

void Tolv_Log(const char* pattern, ...) {
    static std::FILE* const log = open_log();
    if (!log) return;
    static const int64_t origin = Timing_GetMicroseconds();
    const int64_t milliseconds = (Timing_GetMicroseconds() - origin) / 1000;
    std::fprintf(log, "%d.%03d : ", static_cast<int>(milliseconds / 1000),
                 static_cast<int>(milliseconds % 1000));

    va_list arguments;
    va_start(arguments, pattern);
    std::vfprintf(log, pattern, arguments);
    va_end(arguments);
    std::fflush(log);
}

void Tolv_AssertFailed(const char* condition, const char* file, int line) {
    const std::string text = format("Assertion: %s @ %s:%d (pid:%d)", condition, file, line, Process_GetId());
    Tolv_Log("%s\n\n\n\n", text.c_str());
    Dialogs_Get().ask({DialogRequest::Kind::Error, "Tolv Assertion Failed", text});
    throw FatalExit{};
}

}  // namespace skl
