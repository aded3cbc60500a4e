// How much of the running thread's stack is left.
#pragma once

#include <cstdint>

namespace skl {

// The lowest address that functions which may call themselves without end should reach. What lies below it is
// for those that they call: drivers, image codecs, the report of the error.
uintptr_t Stack_FindLimit();

inline bool Stack_IsNearlyFull() {
    static thread_local constinit uintptr_t limit = 0;
    if (limit == 0) limit = Stack_FindLimit();
    return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) < limit;
}

}  // namespace skl
