#include "runtime/core/reports/memory.h"

#include <cinttypes>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/platform/process.h"

namespace skl {

void MemoryManager_PrintUsage(const MemoryUsageCallback& callback, bool quiet) {
    const MemoryUsage usage = Process_GetMemoryUsage();
    const std::pair<const char*, uint64_t> totals[] = {
        {"totalUsed", usage.used}, {"free", usage.free}, {"peakUsage", usage.peak}};
    for (const auto& [key, bytes] : totals) {
        if (bytes == 0) continue;
        if (callback) callback(key, static_cast<int64_t>(bytes));
        if (!quiet) g_ReleaseConsole.Output("%s = %" PRIu64 " bytes\n", key, bytes);
    }
}

void MemoryManager_ReportFailure(uint64_t bytes) {
    MemoryManager_PrintUsage();
    Error_Raise("Memory allocation failed: Attempting to allocate %" PRIu64 " bytes\n", bytes);
}

}  // namespace skl
