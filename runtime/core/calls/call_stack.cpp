#include "runtime/core/calls/call_stack.h"

#include "runtime/base/text.h"

namespace skl {

std::vector<std::string> CallStackFrame::Describe(int most) {
    std::vector<std::string> lines;
    for (const CallStackFrame* frame = top_; frame && std::ssize(lines) < most; frame = frame->caller_) {
        lines.push_back(format("%s:%u", frame->name_, frame->line_));
    }
    return lines;
}

}  // namespace skl
