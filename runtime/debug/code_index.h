// The number by which the profiler and the debugger know a function of the game: its place in the code table.
#pragma once

#include <algorithm>

#include "runtime/core/calls/code.h"

namespace skl {

// -1 for null.
inline int Debug_CodeIndex(const CCode* code) {
    if (!code) return -1;
    const std::span<const CCode* const> all = Code_All();
    return static_cast<int>(std::ranges::lower_bound(all, code->name, {}, &CCode::name) - all.begin());
}

}  // namespace skl
