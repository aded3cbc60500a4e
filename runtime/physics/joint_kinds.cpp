#include "runtime/physics/joint_kinds.h"

#include <algorithm>

#include "runtime/physics/joint_checks.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

b2Vec2 anchor_at(Point metres) { return to_library(Physics_FitPlace(metres, "anchors are in range")); }
b2Vec2 metres(JointEnds ends, Point pixels) { return anchor_at(ends.a.world.to_metres(pixels)); }

// Wakes the bodies, and tells whether they can be joined.
bool prepare(JointEnds ends) {
    PhysicsObject_Wake(ends.a);
    PhysicsObject_Wake(ends.b);
    return Physics_Check(&ends.a != &ends.b && &ends.a.world == &ends.b.world, "bodyA != bodyB");
}

CPhysicsJoint& create(JointEnds ends, JointKind kind, b2JointDef& definition) {
    definition.collideConnected = ends.collide;
    return PhysicsJoint_Create(ends.a.world, kind, definition);
}

int with_spring(CPhysicsJoint& joint, JointSpring spring) {
    PhysicsJoint_SetSpring(
        joint, {kSpringFrequency.fit(spring.frequency), kSpringDamping.fit(spring.damping_ratio)});
    return joint.id;
}

void fit_motor(auto& definition, float& strength, JointMotor motor) {
    definition.enableMotor = motor.enabled;
    definition.motorSpeed = kMotorSpeed.fit(motor.speed);
    strength = kMotorStrength.fit(motor.strength);
}

b2Vec2 fit_axis(Point axis) {
    constexpr PhysicsRange kRange = Physics_RangeUpTo(kLargestQuantity, "axis is in range");
    return {kRange.fit(axis.x), kRange.fit(axis.y)};
}

JointLimits fit_limits(JointLimits limits) {
    Physics_Check(limits.lower <= limits.upper, "lower <= upper");
    return {kJointLimit.fit(limits.lower), kJointLimit.fit(limits.upper)};
}

// The library sets a shortest length of at least its own tolerance, on which a falling body would come to
// rest.
struct Rope : b2DistanceJoint {
    static void remove_shortest_length(b2Joint& joint) {
        constexpr float kNever = -1e9f;  // far outside any world, and safe to calculate with
        static_cast<b2DistanceJoint&>(joint).*(&Rope::m_minLength) = kNever;
    }
};

bool can_drive_gear(const CPhysicsJoint& joint) {
    return joint.kind == JointKind::Revolute || joint.kind == JointKind::Prismatic;
}

}  // namespace

int PhysicsWorld_CreateDistanceJoint(JointEnds ends, Point anchor_a, Point anchor_b) {
    if (!prepare(ends)) return -1;
    b2DistanceJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor_a), metres(ends, anchor_b));
    return with_spring(create(ends, JointKind::Distance, definition), {});
}

// The library has no ropes, but a distance joint without a spring moves freely between its limits.
int PhysicsWorld_CreateRopeJoint(JointEnds ends, Point anchor_a, Point anchor_b, float longest) {
    if (!prepare(ends)) return -1;
    b2DistanceJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor_a), metres(ends, anchor_b));
    definition.minLength = 0;
    definition.length = definition.maxLength = kJointLength.fit(ends.a.world.to_metres(longest));
    const CPhysicsJoint& rope = create(ends, JointKind::Rope, definition);
    Rope::remove_shortest_length(*rope.joint);
    return rope.id;
}

int PhysicsWorld_CreateRevoluteJoint(JointEnds ends, Point anchor, JointLimit degrees, JointMotor motor) {
    if (!prepare(ends)) return -1;
    const JointLimits limits =
        fit_limits({Physics_ToRadians(degrees.lower), Physics_ToRadians(degrees.upper)});
    b2RevoluteJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor));
    definition.enableLimit = degrees.enabled;
    std::tie(definition.lowerAngle, definition.upperAngle) = std::minmax(limits.lower, limits.upper);
    fit_motor(definition, definition.maxMotorTorque, motor);
    CPhysicsJoint& joint = create(ends, JointKind::Revolute, definition);
    joint.limits = limits;
    return joint.id;
}

int PhysicsWorld_CreatePrismaticJoint(JointEnds ends, Point anchor, Point axis, JointLimit pixels,
                                      JointMotor motor) {
    if (!prepare(ends)) return -1;
    const CPhysicsWorld& world = ends.a.world;
    const auto [lower, upper] = fit_limits({world.to_metres(pixels.lower), world.to_metres(pixels.upper)});
    b2PrismaticJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor), fit_axis(axis));
    definition.enableLimit = pixels.enabled;
    std::tie(definition.lowerTranslation, definition.upperTranslation) = std::minmax(lower, upper);
    fit_motor(definition, definition.maxMotorForce, motor);
    return create(ends, JointKind::Prismatic, definition).id;
}

int PhysicsWorld_CreatePulleyJoint(JointEnds ends, Point ground_a, Point ground_b, Point local_a,
                                   Point local_b, float ratio) {
    if (!prepare(ends)) return -1;
    constexpr PhysicsRange kRatio{"ratio > 0", 2 * b2_epsilon, kFarthestMetres};
    b2PulleyJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, ground_a), metres(ends, ground_b),
                          ends.a.body->GetWorldPoint(anchor_at(local_a)),
                          ends.b.body->GetWorldPoint(anchor_at(local_b)), kRatio.fit(ratio));
    return create(ends, JointKind::Pulley, definition).id;
}

int PhysicsWorld_CreateWheelJoint(JointEnds ends, Point anchor, Point axis, JointMotor motor,
                                  JointSpring spring) {
    if (!prepare(ends)) return -1;
    b2Vec2 direction = fit_axis(axis);
    direction.Normalize();  // along a longer one, the solver overshoots further with each iteration
    b2WheelJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor), direction);
    fit_motor(definition, definition.maxMotorTorque, motor);
    return with_spring(create(ends, JointKind::Wheel, definition), spring);
}

int PhysicsWorld_CreateGearJoint(JointEnds ends, CPhysicsJoint& first, CPhysicsJoint& second, float ratio) {
    if (!prepare(ends) || !can_drive_gear(first) || !can_drive_gear(second)) return -1;
    const b2Body &a = *first.joint->GetBodyB(), &b = *second.joint->GetBodyB();
    if (!Physics_Check(&a != &b && first.world == second.world, "bodyA != bodyB") ||
        !Physics_Check(is_dynamic(a) && is_dynamic(b), "the second body of each joint is dynamic"))
        return -1;
    constexpr PhysicsRange kRatio = Physics_RangeUpTo(kFarthestMetres, "ratio is in range");
    return PhysicsJoint_CreateGear(first, second, kRatio.fit(ratio)).id;
}

int PhysicsWorld_CreateWeldJoint(JointEnds ends, Point anchor, float degrees, JointSpring spring) {
    if (!prepare(ends)) return -1;
    constexpr PhysicsRange kAngle = Physics_RangeUpTo(kFarthestMetres, "angle is in range");
    b2WeldJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor));
    definition.referenceAngle = -Physics_ToRadians(kAngle.fit(degrees));
    return with_spring(create(ends, JointKind::Weld, definition), spring);
}

int PhysicsWorld_CreateFrictionJoint(JointEnds ends, Point anchor, float most_force, float most_torque) {
    if (!prepare(ends)) return -1;
    b2FrictionJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor));
    definition.maxForce = kJointFriction.fit(most_force);
    definition.maxTorque = kJointFriction.fit(most_torque);
    return create(ends, JointKind::Friction, definition).id;
}

}  // namespace skl
