#include "runtime/platform/process.h"

#include <malloc.h>
#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <fstream>

namespace skl {

MemoryUsage Process_GetMemoryUsage() {
    const struct mallinfo2 heap = mallinfo2();
    rusage resources{};
    getrusage(RUSAGE_SELF, &resources);
    const uint64_t used = heap.uordblks + heap.hblkhd;
    return {used, heap.fordblks, std::max(used, static_cast<uint64_t>(resources.ru_maxrss) * 1024)};
}

std::optional<std::string> Support_GetEnv(const char* name) {
    const char* value = std::getenv(name);
    return value ? std::optional<std::string>(value) : std::nullopt;
}

int Process_GetId() { return getpid(); }

void Process_BreakIfTraced() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("TracerPid:") && line != "TracerPid:\t0") std::raise(SIGTRAP);
    }
}

void Process_DescribeThisThread(const std::string& name, ThreadPriority priority) {
    pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());
    if (priority != ThreadPriority::Normal) {
        setpriority(PRIO_PROCESS, gettid(), priority == ThreadPriority::Low ? 5 : -10);
    }
}

}  // namespace skl
