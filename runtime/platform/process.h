// What the operating system knows about this process and its threads.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace skl {

struct MemoryUsage {
    uint64_t used = 0;  // heap bytes handed out
    uint64_t free = 0;  // heap bytes held but not handed out
    uint64_t peak = 0;  // the largest resident size so far
};
MemoryUsage Process_GetMemoryUsage();

std::optional<std::string> Support_GetEnv(const char* name);

int Process_GetId();

// Stops in the debugger, if one is attached.
void Process_BreakIfTraced();

enum class ThreadPriority { Low, Normal, TimeCritical };

// Best effort: names are cut to the system's limit, and an unprivileged process cannot raise a priority.
void Process_DescribeThisThread(const std::string& name, ThreadPriority priority);

}  // namespace skl
