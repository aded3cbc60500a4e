// Box2D aborts the process on input that it dislikes, and on the NaN that an overflow in its solver leaves
// behind. So every number is checked before it gets there, and an operation that fails a check does nothing.
#pragma once

#include <cmath>

#include "runtime/base/vector.h"

namespace skl {

// Far beyond what single precision can simulate, yet small enough that the solver's products stay finite.
inline constexpr float kFarthestMetres = 1e6f;
inline constexpr float kLargestQuantity = 1e9f;

inline bool Physics_IsLength(float metres) { return std::abs(metres) <= kFarthestMetres; }
inline bool Physics_IsPlace(Point metres) { return Physics_IsLength(metres.x) && Physics_IsLength(metres.y); }
inline bool Physics_IsQuantity(float value) { return std::abs(value) <= kLargestQuantity; }
inline bool Physics_IsQuantity(Point v) { return Physics_IsQuantity(v.x) && Physics_IsQuantity(v.y); }
inline bool Physics_IsAmount(float value) { return value >= 0 && value <= kLargestQuantity; }

// Gives `holds`. A failure is silent unless reporting is on; then the requirement is raised as an error.
[[nodiscard]] bool Physics_Check(bool holds, const char* requirement);
void Physics_EnableAssertReporting(bool enabled = true);

}  // namespace skl
