// Deep copies of values.
#pragma once

#include "runtime/core/values/value.h"

namespace skl {

inline constexpr double kDefaultCloneDepth = 128;

// Copies arrays and structs down to `depth` levels and shares what lies below. A container that the source
// holds twice is copied once, so sharing and cycles survive. A struct's own methods are bound to its copy.
RValue Value_Clone(const RValue& source, double depth = kDefaultCloneDepth);

}  // namespace skl
