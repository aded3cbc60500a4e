// The two consoles. Their lines go to standard output and to a file when one is named. Any thread may print.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/base/text.h"

namespace skl {

class TConsole {
public:
    // Prints the text as it is, cut to 4095 bytes; the caller ends the line.
    void Output(const char* pattern, ...) SKL_PRINTF(2, 3);

    // Text is appended to this file too; the empty name turns that off.
    void SetOutputFile(std::string path);

    // Also receives all text; for tests.
    void SetListener(std::function<void(std::string_view)> listener);

private:
    std::string file_;
    std::function<void(std::string_view)> listener_;
};

extern TConsole g_ReleaseConsole;
extern TConsole g_DebugConsole;

void Console_SetStandardOutput(bool enabled);

// Copies all text to standard error, which stands in for the system's debugger output.
void Console_SetDebuggerOutput(bool enabled);

}  // namespace skl
