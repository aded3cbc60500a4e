// The search among keyframes and samples. Scripts can leave those out of order, which the standard searches
// do not allow.
#pragma once

#include <cstddef>

namespace skl {

// For a test that holds up to some index and not after it. 0 when it holds for none.
template <typename Test>
int last_index_where(size_t count, Test holds) {
    int low = 0, high = static_cast<int>(count);
    for (int middle = high / 2; middle != low; middle = (low + high) / 2)
        (holds(middle) ? low : high) = middle;
    return low;
}

}  // namespace skl
