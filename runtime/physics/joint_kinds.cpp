#include "runtime/physics/joint_kinds.h"

#include <algorithm>

#include "runtime/physics/joint_checks.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

b2Vec2 metres(JointEnds ends, Point pixels) { return to_library(ends.a.world.to_metres(pixels)); }

// Wakes the bodies, and tells whether they can be joined at these places.
bool prepare(JointEnds ends, std::initializer_list<Point> pixels) {
    PhysicsObject_Wake(ends.a);
    PhysicsObject_Wake(ends.b);
    const auto in_range = [&](Point place) { return Physics_IsPlace(ends.a.world.to_metres(place)); };
    return Physics_Check(&ends.a != &ends.b && &ends.a.world == &ends.b.world, "bodyA != bodyB") &&
           Physics_Check(std::ranges::all_of(pixels, in_range), "anchors are in range");
}

CPhysicsJoint& create(JointEnds ends, JointKind kind, b2JointDef& definition) {
    definition.collideConnected = ends.collide;
    return PhysicsJoint_Create(ends.a.world, kind, definition);
}

int with_spring(CPhysicsJoint& joint, JointSpring spring) {
    PhysicsJoint_SetSpring(joint, spring);
    return joint.id;
}

bool check_motor(JointMotor motor) {
    return PhysicsJoint_CheckMotorStrength(motor.strength) && PhysicsJoint_CheckMotorSpeed(motor.speed);
}

void fit_motor(auto& definition, float& strength, JointMotor motor) {
    definition.enableMotor = motor.enabled;
    definition.motorSpeed = motor.speed;
    strength = motor.strength;
}

bool check_axis(Point axis) { return Physics_Check(Physics_IsQuantity(axis), "axis is in range"); }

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
    if (!prepare(ends, {anchor_a, anchor_b})) return -1;
    b2DistanceJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor_a), metres(ends, anchor_b));
    return with_spring(create(ends, JointKind::Distance, definition), {});
}

// The library has no ropes, but a distance joint without a spring moves freely between its limits.
int PhysicsWorld_CreateRopeJoint(JointEnds ends, Point anchor_a, Point anchor_b, float longest) {
    if (!prepare(ends, {anchor_a, anchor_b, {longest, 0}})) return -1;
    b2DistanceJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor_a), metres(ends, anchor_b));
    definition.minLength = 0;
    definition.length = definition.maxLength = ends.a.world.to_metres(longest);
    const CPhysicsJoint& rope = create(ends, JointKind::Rope, definition);
    Rope::remove_shortest_length(*rope.joint);
    return rope.id;
}

int PhysicsWorld_CreateRevoluteJoint(JointEnds ends, Point anchor, JointLimit degrees, JointMotor motor) {
    const float lower = Physics_ToRadians(degrees.lower), upper = Physics_ToRadians(degrees.upper);
    if (!prepare(ends, {anchor}) || !PhysicsJoint_CheckLimit(lower, upper) || !check_motor(motor)) return -1;
    b2RevoluteJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor));
    definition.enableLimit = degrees.enabled;
    definition.lowerAngle = lower;
    definition.upperAngle = upper;
    fit_motor(definition, definition.maxMotorTorque, motor);
    return create(ends, JointKind::Revolute, definition).id;
}

int PhysicsWorld_CreatePrismaticJoint(JointEnds ends, Point anchor, Point axis, JointLimit pixels,
                                      JointMotor motor) {
    const auto [lower, upper] = ends.a.world.to_metres({pixels.lower, pixels.upper});
    if (!prepare(ends, {anchor}) || !check_axis(axis) || !PhysicsJoint_CheckLimit(lower, upper) ||
        !check_motor(motor))
        return -1;
    b2PrismaticJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor), to_library(axis));
    definition.enableLimit = pixels.enabled;
    definition.lowerTranslation = lower;
    definition.upperTranslation = upper;
    fit_motor(definition, definition.maxMotorForce, motor);
    return create(ends, JointKind::Prismatic, definition).id;
}

int PhysicsWorld_CreatePulleyJoint(JointEnds ends, Point ground_a, Point ground_b, Point local_a,
                                   Point local_b, float ratio) {
    if (!prepare(ends, {ground_a, ground_b}) ||
        !Physics_Check(Physics_IsPlace(local_a) && Physics_IsPlace(local_b), "anchors are in range") ||
        !Physics_Check(ratio > b2_epsilon && Physics_IsLength(ratio), "ratio > 0"))
        return -1;
    b2PulleyJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, ground_a), metres(ends, ground_b),
                          ends.a.body->GetWorldPoint(to_library(local_a)),
                          ends.b.body->GetWorldPoint(to_library(local_b)), ratio);
    return create(ends, JointKind::Pulley, definition).id;
}

int PhysicsWorld_CreateWheelJoint(JointEnds ends, Point anchor, Point axis, JointMotor motor,
                                  JointSpring spring) {
    if (!prepare(ends, {anchor}) || !check_axis(axis) || !check_motor(motor) ||
        !PhysicsJoint_CheckSpring(spring))
        return -1;
    b2Vec2 direction = to_library(axis);
    direction.Normalize();  // along a longer one, the solver overshoots further with each iteration
    b2WheelJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor), direction);
    fit_motor(definition, definition.maxMotorTorque, motor);
    return with_spring(create(ends, JointKind::Wheel, definition), spring);
}

int PhysicsWorld_CreateGearJoint(JointEnds ends, CPhysicsJoint& first, CPhysicsJoint& second, float ratio) {
    if (!prepare(ends, {}) || !can_drive_gear(first) || !can_drive_gear(second)) return -1;
    const b2Body &a = *first.joint->GetBodyB(), &b = *second.joint->GetBodyB();
    if (!Physics_Check(&a != &b && first.world == second.world, "bodyA != bodyB") ||
        !Physics_Check(is_dynamic(a) && is_dynamic(b), "the second body of each joint is dynamic") ||
        !Physics_Check(Physics_IsLength(ratio), "ratio is in range"))
        return -1;
    return PhysicsJoint_CreateGear(first, second, ratio).id;
}

int PhysicsWorld_CreateWeldJoint(JointEnds ends, Point anchor, float degrees, JointSpring spring) {
    if (!prepare(ends, {anchor}) || !Physics_Check(Physics_IsLength(degrees), "angle is in range") ||
        !PhysicsJoint_CheckSpring(spring))
        return -1;
    b2WeldJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor));
    definition.referenceAngle = -Physics_ToRadians(degrees);
    return with_spring(create(ends, JointKind::Weld, definition), spring);
}

int PhysicsWorld_CreateFrictionJoint(JointEnds ends, Point anchor, float most_force, float most_torque) {
    if (!prepare(ends, {anchor}) || !PhysicsJoint_CheckFriction(most_force) ||
        !PhysicsJoint_CheckFriction(most_torque))
        return -1;
    b2FrictionJointDef definition;
    definition.Initialize(ends.a.body, ends.b.body, metres(ends, anchor));
    definition.maxForce = most_force;
    definition.maxTorque = most_torque;
    return create(ends, JointKind::Friction, definition).id;
}

}  // namespace skl
