#include "runtime/platform/stack.h"

#include <pthread.h>
#include <algorithm>

namespace skl {

uintptr_t Stack_FindLimit() {
    constexpr size_t kMostUsed = size_t{8} << 20;  // also where the system sets no bound
    constexpr size_t kReserve = size_t{1} << 20;
    // Without /proc the main thread's stack cannot be told, but it has this much.
    size_t size = size_t{4} << 20;
    void* lowest = static_cast<char*>(__builtin_frame_address(0)) - size;
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
        pthread_attr_getstack(&attributes, &lowest, &size);
        pthread_attr_destroy(&attributes);
    }
    const size_t usable = std::min(size, kMostUsed);
    return reinterpret_cast<uintptr_t>(lowest) + (size - usable) + std::min(kReserve, usable / 2);
}

}  // namespace skl
