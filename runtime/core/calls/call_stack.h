// The script call stack: the chain of running game functions that error reports print.
//
// A frame's line is that of the last call that the function made to a built-in or another function, and at
// first the one where it begins. Plain C++ in between leaves no trace.
#pragma once

#include <source_location>
#include <string>
#include <vector>

namespace skl {

class [[nodiscard]] CallStackFrame {
public:
    explicit CallStackFrame(const char* name, std::source_location begin = std::source_location::current())
        : name_(name), file_(begin.file_name()), line_(begin.line()), caller_(top_) {
        top_ = this;
    }
    ~CallStackFrame() { top_ = caller_; }
    CallStackFrame(const CallStackFrame&) = delete;
    CallStackFrame& operator=(const CallStackFrame&) = delete;

    // The running function makes a call here. A library function without a frame of its own may be in another
    // file, where its lines would mislead.
    static void Reach(const std::source_location& place) {
        if (top_ && place.file_name() == top_->file_) top_->line_ = place.line();
    }

    // "name:line" of the running functions, innermost first.
    static std::vector<std::string> Describe(int most = 100);

private:
    static inline CallStackFrame* top_ = nullptr;

    const char* const name_;
    const char* const file_;
    uint32_t line_;
    CallStackFrame* const caller_;
};

}  // namespace skl
