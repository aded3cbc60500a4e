// The text that -profiledump writes.
#pragma once

#include <string>

#include "runtime/debug/profiler/call_tree.h"

namespace skl {

// The totals, then a row for each function and region, costliest first. A row includes what it called.
std::string Profiler_Report(const CallTree& tree);

}  // namespace skl
