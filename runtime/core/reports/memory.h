// Memory totals, and the report for an allocation that cannot be made.
#pragma once

#include <cstdint>
#include <functional>

namespace skl {

using MemoryUsageCallback = std::function<void(const char* key, int64_t bytes)>;

// Gives "totalUsed", "free" and "peakUsage", those that are not zero, to the callback if there is one, and
// prints them on the release console unless quiet.
void MemoryManager_PrintUsage(const MemoryUsageCallback& callback = {}, bool quiet = false);

// Prints the totals and raises the allocation error.
void MemoryManager_ReportFailure(uint64_t bytes);

}  // namespace skl
