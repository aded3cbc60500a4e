// Joints between bodies. Scripts know them by ids, which count from 1 across all worlds and are never used
// again. A joint ends with either of its bodies, and a gear with either of its joints.
#pragma once

#include <array>
#include <vector>

#include "runtime/physics/body.h"

class b2Joint;
struct b2JointDef;

namespace skl {

enum class JointKind { Revolute = 1, Prismatic, Distance, Pulley, Gear = 6, Wheel, Weld, Friction, Rope };

// A frequency of 0 is no spring.
struct JointSpring {
    float frequency = 0;  // hertz
    float damping_ratio = 0;
};

// As a script has written them: the lower may be above the upper.
struct JointLimits {
    float lower = 0, upper = 0;
};

struct CPhysicsJoint {
    CPhysicsWorld* world = nullptr;
    b2Joint* joint = nullptr;  // null for a gear that is out of mesh
    int id = 0;
    JointKind kind = {};
    JointSpring spring = {};                    // the library's stiffness follows from this and the masses
    JointLimits limits = {};                    // of a revolute joint, in radians
    std::vector<CPhysicsJoint*> gears = {};     // that are built on this joint
    std::array<CPhysicsJoint*, 2> inputs = {};  // of a gear
    float gear_ratio = 0;
    int came_at = -1;  // the step of the world before which its room was entered again
};

// Until the first step after the room was entered again, takes the place of those of its kind that were there
// between the same bodies.
CPhysicsJoint& PhysicsJoint_Create(CPhysicsWorld& world, JointKind kind, const b2JointDef& definition);
CPhysicsJoint& PhysicsJoint_CreateGear(CPhysicsJoint& first, CPhysicsJoint& second, float ratio);
CPhysicsJoint* PhysicsJoint_Find(int id);
CPhysicsJoint& PhysicsJoint_FindByLibraryJoint(b2Joint& joint);
bool PhysicsJoint_Delete(int id);
void PhysicsJoint_DeleteAllOn(CPhysicsObject& object);
// After all worlds have gone.
void PhysicsJoint_ResetIds();

// After the body's mass, type or activity changed, on which springs and gears depend.
void PhysicsJoint_BodyChanged(CPhysicsObject& object);
void PhysicsJoint_SetSpring(CPhysicsJoint& joint, JointSpring spring);
// Of a distance joint, in metres.
void PhysicsJoint_SetLength(CPhysicsJoint& joint, float length);

// Anchors, lengths and the translation are in pixels, the limits in degrees; the rest is the library's.
enum class JointValue {
    AnchorAX,
    AnchorAY,
    AnchorBX,
    AnchorBY,
    ReactionForceX,
    ReactionForceY,
    ReactionTorque,
    MotorSpeed,
    Angle,
    MotorTorque,
    MaxMotorTorque,
    Translation,
    Speed,
    MotorForce,
    MaxMotorForce,
    LengthA,
    LengthB,
    DampingRatio,
    Frequency,
    LowerAngle,
    UpperAngle,
    LimitEnabled,
    MaxLength,
    MaxTorque,
    MaxForce,
};

// A value that the joint does not have reads as 0, and is not written.
float PhysicsJoint_GetValue(const CPhysicsJoint& joint, JointValue which);
void PhysicsJoint_SetValue(CPhysicsJoint& joint, JointValue which, float value);
void PhysicsJoint_EnableMotor(CPhysicsJoint& joint, bool enabled);

}  // namespace skl
