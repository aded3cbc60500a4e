// The ranges of a joint's numbers. Scripts cannot write a value outside, but a new joint gets the nearest
// inside.
#pragma once

#include <limits>

#include "runtime/physics/checks.h"
#include "runtime/physics/joint.h"

namespace skl {

inline constexpr float kAsMuchAsItTakes = std::numeric_limits<float>::max();

inline constexpr PhysicsRange kMotorSpeed = Physics_RangeUpTo(kLargestQuantity, "motor speed is in range");
inline constexpr PhysicsRange kMotorStrength{"motor strength is in range", -kLargestQuantity,
                                             kAsMuchAsItTakes};
inline constexpr PhysicsRange kJointFriction{"force >= 0 and torque >= 0", 0, kAsMuchAsItTakes};
inline constexpr PhysicsRange kSpringFrequency = Physics_RangeUpTo(kLargestQuantity, "frequency is in range");
inline constexpr PhysicsRange kSpringDamping{"damping ratio >= 0", 0, kLargestQuantity};
inline constexpr PhysicsRange kJointLength = Physics_RangeUpTo(kFarthestMetres, "length is in range");
inline constexpr PhysicsRange kJointLimit = Physics_RangeUpTo(kFarthestMetres, "limits are in range");

}  // namespace skl
