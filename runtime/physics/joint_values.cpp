// The numbered values that scripts read and write on joints.
#include "runtime/physics/joint_checks.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

using enum JointValue;

template <typename Joint>
Joint& as(const CPhysicsJoint& wrapper) {
    return static_cast<Joint&>(*wrapper.joint);
}

bool has_spring(const CPhysicsJoint& joint) {
    return joint.kind == JointKind::Distance || joint.kind == JointKind::Wheel ||
           joint.kind == JointKind::Weld;
}

// Wakes the bodies of a joint that has a motor, and hands it to the action.
template <typename Action>
void with_motor(CPhysicsJoint& joint, Action action) {
    const auto run = [&](auto& motorised) {
        PhysicsObject_Wake(object_of(*motorised.GetBodyA()));
        PhysicsObject_Wake(object_of(*motorised.GetBodyB()));
        action(motorised);
    };
    if (joint.kind == JointKind::Revolute) run(as<b2RevoluteJoint>(joint));
    if (joint.kind == JointKind::Prismatic) run(as<b2PrismaticJoint>(joint));
    if (joint.kind == JointKind::Wheel) run(as<b2WheelJoint>(joint));
}

// Turns the impulse of a substep into a force.
float rate_of(const CPhysicsWorld& world) { return static_cast<float>(world.update_speed); }

float read_revolute(const CPhysicsJoint& wrapper, JointValue which) {
    const auto& joint = as<b2RevoluteJoint>(wrapper);
    switch (which) {
        case MotorSpeed: return joint.GetMotorSpeed();
        case Angle: return joint.GetJointAngle();
        case MotorTorque: return joint.GetMotorTorque(rate_of(*wrapper.world));
        case MaxMotorTorque: return joint.GetMaxMotorTorque();
        case LowerAngle: return Physics_ToDegrees(wrapper.limits.lower);
        case UpperAngle: return Physics_ToDegrees(wrapper.limits.upper);
        case LimitEnabled: return joint.IsLimitEnabled();
        default: return 0;
    }
}

float read(const b2PrismaticJoint& joint, JointValue which, const CPhysicsWorld& world) {
    switch (which) {
        case MotorSpeed: return joint.GetMotorSpeed();
        case Translation: return world.to_pixels(joint.GetJointTranslation());
        case Speed: return joint.GetJointSpeed();
        case MotorForce: return joint.GetMotorForce(rate_of(world));
        case MaxMotorForce: return joint.GetMaxMotorForce();
        default: return 0;
    }
}

float read(const b2WheelJoint& joint, JointValue which, const CPhysicsWorld& world) {
    switch (which) {
        case MotorSpeed: return joint.GetMotorSpeed();
        case MotorTorque: return joint.GetMotorTorque(rate_of(world));
        case MaxMotorTorque: return joint.GetMaxMotorTorque();
        case Translation: return world.to_pixels(joint.GetJointTranslation());
        case Speed: return joint.GetJointLinearSpeed();
        default: return 0;
    }
}

float read(const b2PulleyJoint& joint, JointValue which, const CPhysicsWorld& world) {
    if (which == LengthA) return world.to_pixels(joint.GetLengthA());
    return which == LengthB ? world.to_pixels(joint.GetLengthB()) : 0;
}

float read(const b2FrictionJoint& joint, JointValue which) {
    if (which == MaxTorque) return joint.GetMaxTorque();
    return which == MaxForce ? joint.GetMaxForce() : 0;
}

float read_by_kind(const CPhysicsJoint& joint, JointValue which) {
    const CPhysicsWorld& world = *joint.world;
    switch (joint.kind) {
        case JointKind::Revolute: return read_revolute(joint, which);
        case JointKind::Prismatic: return read(as<b2PrismaticJoint>(joint), which, world);
        case JointKind::Wheel: return read(as<b2WheelJoint>(joint), which, world);
        case JointKind::Pulley: return read(as<b2PulleyJoint>(joint), which, world);
        case JointKind::Friction: return read(as<b2FrictionJoint>(joint), which);
        case JointKind::Weld: return which == Angle ? as<b2WeldJoint>(joint).GetReferenceAngle() : 0;
        case JointKind::Distance:
            return which == LengthA ? world.to_pixels(as<b2DistanceJoint>(joint).GetLength()) : 0;
        case JointKind::Rope:
            return which == MaxLength ? world.to_pixels(as<b2DistanceJoint>(joint).GetMaxLength()) : 0;
        default: return 0;
    }
}

// Before a joint's first step the library multiplies its zero impulse by a direction that it has not set.
float reaction(float value) { return std::isfinite(value) ? value : 0; }

// A script that moves both past where they were has them the wrong way round in between.
void write_limit(CPhysicsJoint& wrapper, float& limit, float degrees) {
    const float radians = Physics_ToRadians(degrees);
    if (!kJointLimit.accepts(radians)) return;
    limit = radians;
    const auto [lower, upper] = wrapper.limits;
    as<b2RevoluteJoint>(wrapper).SetLimits(std::min(lower, upper), std::max(lower, upper));
    Physics_Check(lower <= upper, "lower <= upper");
}

void write_revolute(CPhysicsJoint& wrapper, JointValue which, float value) {
    auto& joint = as<b2RevoluteJoint>(wrapper);
    if (which == MaxMotorTorque && kMotorStrength.accepts(value)) joint.SetMaxMotorTorque(value);
    if (which == LowerAngle) write_limit(wrapper, wrapper.limits.lower, value);
    if (which == UpperAngle) write_limit(wrapper, wrapper.limits.upper, value);
    if (which == LimitEnabled) joint.EnableLimit(value > 0.5f);
}

void write(b2FrictionJoint& joint, JointValue which, float value) {
    if (which == MaxTorque && kJointFriction.accepts(value)) joint.SetMaxTorque(value);
    if (which == MaxForce && kJointFriction.accepts(value)) joint.SetMaxForce(value);
}

void write_by_kind(CPhysicsJoint& joint, JointValue which, float value) {
    const auto is = [&](JointKind kind, JointValue wanted) { return joint.kind == kind && which == wanted; };
    const float metres = joint.world->to_metres(value);
    if (joint.kind == JointKind::Revolute) write_revolute(joint, which, value);
    if (joint.kind == JointKind::Friction) write(as<b2FrictionJoint>(joint), which, value);
    if (is(JointKind::Wheel, MaxMotorTorque) && kMotorStrength.accepts(value))
        as<b2WheelJoint>(joint).SetMaxMotorTorque(value);
    if (is(JointKind::Prismatic, MaxMotorForce) && kMotorStrength.accepts(value))
        as<b2PrismaticJoint>(joint).SetMaxMotorForce(value);
    if (is(JointKind::Distance, LengthA) && kJointLength.accepts(metres))
        PhysicsJoint_SetLength(joint, metres);
    if (is(JointKind::Rope, MaxLength) && kJointLength.accepts(metres))
        as<b2DistanceJoint>(joint).SetMaxLength(metres);
}

}  // namespace

float PhysicsJoint_GetValue(const CPhysicsJoint& wrapper, JointValue which) {
    if (!wrapper.joint) return 0;
    const b2Joint& joint = *wrapper.joint;
    const CPhysicsWorld& world = *wrapper.world;
    switch (which) {
        case AnchorAX: return world.to_pixels(joint.GetAnchorA().x);
        case AnchorAY: return world.to_pixels(joint.GetAnchorA().y);
        case AnchorBX: return world.to_pixels(joint.GetAnchorB().x);
        case AnchorBY: return world.to_pixels(joint.GetAnchorB().y);
        case ReactionForceX: return reaction(joint.GetReactionForce(rate_of(world)).x);
        case ReactionForceY: return reaction(joint.GetReactionForce(rate_of(world)).y);
        case ReactionTorque: return reaction(joint.GetReactionTorque(rate_of(world)));
        case DampingRatio: return wrapper.spring.damping_ratio;
        case Frequency: return wrapper.spring.frequency;
        default: return read_by_kind(wrapper, which);
    }
}

void PhysicsJoint_SetValue(CPhysicsJoint& joint, JointValue which, float value) {
    if (which == MotorSpeed) {
        with_motor(joint, [&](auto& motorised) {
            if (kMotorSpeed.accepts(value)) motorised.SetMotorSpeed(value);
        });
    } else if (which == DampingRatio && has_spring(joint)) {
        PhysicsJoint_SetSpring(joint, {joint.spring.frequency, value});
    } else if (which == Frequency && has_spring(joint)) {
        PhysicsJoint_SetSpring(joint, {value, joint.spring.damping_ratio});
    } else {
        write_by_kind(joint, which, value);
    }
}

void PhysicsJoint_EnableMotor(CPhysicsJoint& joint, bool enabled) {
    with_motor(joint, [&](auto& motorised) { motorised.EnableMotor(enabled); });
}

}  // namespace skl
