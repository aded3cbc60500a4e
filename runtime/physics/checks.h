// Box2D aborts the process on input that it dislikes, and on the NaN that an overflow in its solver leaves
// behind. So every number is checked before it gets there, and an operation that it would not survive does
// nothing. But bodies and joints come about whatever their numbers are, since scripts go on to use them.
#pragma once

#include <algorithm>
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
bool Physics_Check(bool holds, const char* requirement);
void Physics_EnableAssertReporting(bool enabled = true);

// What one of the library's numbers may be.
struct PhysicsRange {
    bool accepts(float value) const { return Physics_Check(value >= least && value <= most, requirement); }
    // For what cannot be refused: the nearest number that is accepted. NaN counts as 0.
    float fit(float value) const {
        return accepts(value) ? value : std::clamp(std::isnan(value) ? 0 : value, least, most);
    }

    const char* requirement;
    float least, most;
};
constexpr PhysicsRange Physics_RangeUpTo(float most, const char* requirement) {
    return {requirement, -most, most};
}
inline Point Physics_FitPlace(Point metres, const char* requirement) {
    const PhysicsRange range = Physics_RangeUpTo(kFarthestMetres, requirement);
    return {range.fit(metres.x), range.fit(metres.y)};
}

}  // namespace skl
