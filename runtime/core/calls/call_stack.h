// The script call stack: the chain of running game functions that error reports print.
#pragma once

#include <string>
#include <vector>

namespace skl {

class [[nodiscard]] CallStackFrame {
public:
    CallStackFrame(const char* name, int line) : name_(name), line_(line), caller_(top_) { top_ = this; }
    ~CallStackFrame() { top_ = caller_; }
    CallStackFrame(const CallStackFrame&) = delete;
    CallStackFrame& operator=(const CallStackFrame&) = delete;

    // "name:line" of the running functions, innermost first.
    static std::vector<std::string> Describe(int most = 100);

private:
    static inline const CallStackFrame* top_ = nullptr;

    const char* name_;
    int line_;
    const CallStackFrame* caller_;
};

}  // namespace skl
