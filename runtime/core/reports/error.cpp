#include "runtime/core/reports/error.h"

#include <cstdio>

#include "runtime/core/calls/call_stack.h"

namespace skl {
namespace {

constexpr size_t kLongestMessage = 1023;

std::string location_heading() {
    const ErrorLocation where = g_ErrorHooks.locate();
    return format("FATAL ERROR in\naction number %d\nof %s\nfor object %s:\n\n\n", where.action,
                  where.event.c_str(), where.object.c_str());
}

}  // namespace

ErrorState& Error_State() {
    static ErrorState state;
    return state;
}

void Error_Raise(const char* pattern, ...) {
    va_list arguments;
    va_start(arguments, pattern);
    const std::string message = vformat(pattern, arguments).substr(0, kLongestMessage);
    va_end(arguments);
    Error_RaiseWithHeading(location_heading(), message);
}

void Error_RaiseWithHeading(const std::string& heading, const std::string& message) {
    ErrorState& state = Error_State();
    if (state.quiet) {
        state.happened = true;
        return;
    }
    state.occurred = true;
    state.last = message;

    std::vector<std::string> stack = CallStackFrame::Describe();
    std::string report = heading + message + "\n";
    if (!stack.empty()) report += "\nCall stack:\n";
    for (const std::string& frame : stack) report += "    " + frame + "\n";
    throw ZVSKLException(report, message, std::move(stack));
}

void Error_ReportUnhandled(const ZVSKLException& error) {
    if (!g_ErrorHooks.intercept(error)) {
        std::fputs(error.what(), stderr);
        g_ErrorHooks.show(error.what());
    }
    throw FatalExit{};
}

}  // namespace skl
