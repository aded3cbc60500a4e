// The checks that the accessors of native classes make of their index. Each raises, and gives false.
#pragma once

#include "runtime/core/reports/error.h"
#include "runtime/core/values/value.h"

namespace skl {

inline bool Property_HasNoIndex(int index) {
    if (index != kNoIndex) Error_Raise("trying to index a property which is not an array");
    return index == kNoIndex;
}

inline constexpr const char* kReadingIndex = "trying to access index %d from an array with %zu elements";

// The wording takes the index and the count.
inline bool Property_CheckIndex(int index, size_t count, const char* wording = kReadingIndex) {
    const bool inside = static_cast<size_t>(index) < count;
    if (!inside) Error_Raise(wording, index, count);
    return inside;
}

}  // namespace skl
