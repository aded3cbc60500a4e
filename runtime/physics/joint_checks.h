// What a joint's numbers must satisfy, both when it is made and when one is changed.
#pragma once

#include "runtime/physics/checks.h"
#include "runtime/physics/joint.h"

namespace skl {

inline bool PhysicsJoint_CheckLimit(float lower, float upper) {
    return Physics_Check(Physics_IsLength(lower) && Physics_IsLength(upper) && lower <= upper,
                         "lower <= upper");
}

inline bool PhysicsJoint_CheckMotorSpeed(float speed) {
    return Physics_Check(Physics_IsQuantity(speed), "motor speed is in range");
}

// Here and for friction, any finite number may stand for "as much as it takes".
inline bool PhysicsJoint_CheckMotorStrength(float most) {
    return Physics_Check(std::isfinite(most) && most >= -kLargestQuantity, "motor strength is in range");
}

inline bool PhysicsJoint_CheckFriction(float most) {
    return Physics_Check(std::isfinite(most) && most >= 0, "force >= 0 and torque >= 0");
}

inline bool PhysicsJoint_CheckSpring(JointSpring spring) {
    return Physics_Check(Physics_IsQuantity(spring.frequency) && Physics_IsAmount(spring.damping_ratio),
                         "frequency is in range and damping ratio >= 0");
}

}  // namespace skl
