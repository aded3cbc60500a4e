// Script errors: raising one, its report, and what happens when nothing handles it. Main thread only.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "runtime/base/hook.h"
#include "runtime/base/scope.h"
#include "runtime/base/text.h"

namespace skl {

// what() is the full report, with the object, the event and the call stack.
struct ZVSKLException : std::runtime_error {
    ZVSKLException(const std::string& report, std::string short_message, std::vector<std::string> frames)
        : std::runtime_error(report), message(std::move(short_message)), stack(std::move(frames)) {}

    std::string message;
    std::vector<std::string> stack;
};

// Thrown once a fatal error has been shown. Only the shell catches it, to shut down and exit.
struct FatalExit {
    int exit_code = 1;
};

// Throws ZVSKLException. While errors are quiet it returns instead, so always follow it with a return.
void Error_Raise(const char* pattern, ...) SKL_PRINTF(1, 2) __attribute__((cold));

// The same under a heading of the caller's, in place of the one that names the object and the event.
void Error_RaiseWithHeading(const std::string& heading, const std::string& message);

// Runs the game's handler or shows the report, then throws FatalExit.
[[noreturn]] void Error_ReportUnhandled(const ZVSKLException& error);

struct ErrorState {
    bool quiet = false;
    bool happened = false;  // an error was swallowed while quiet
    bool occurred = false;  // the variable error_occurred
    std::string last;       // the variable error_last
    bool break_on_error = false;
};
ErrorState& Error_State();

// Makes errors quiet for a tentative operation.
class QuietErrors {
public:
    bool happened() const { return Error_State().happened; }

private:
    ScopedValue<bool> quiet_{Error_State().quiet, true};
    ScopedValue<bool> happened_{Error_State().happened, false};
};

// Where the running code is, as the report words it.
struct ErrorLocation {
    int action = 1;
    std::string event = "<no event>";  // "Step Event0"
    std::string object = "<undefined>";
};

// Set by the shell.
struct ErrorHooks {
    Hook<ErrorLocation()> locate;
    // The game's own handler for unhandled errors, or the debugger; true when it dealt with the error.
    Hook<bool(const ZVSKLException& error)> intercept;
    // Shows the report to the user. It has been written to standard error already.
    Hook<void(const std::string& report)> show;
};
inline ErrorHooks g_ErrorHooks;

}  // namespace skl
