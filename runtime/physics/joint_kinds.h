// Makes the nine kinds of joint. Each function wakes both bodies and gives the joint's id, or -1 for bodies
// that cannot be joined. Anchors are places in the room, in pixels.
#pragma once

#include "runtime/physics/joint.h"

namespace skl {

struct JointEnds {
    CPhysicsObject& a;
    CPhysicsObject& b;
    bool collide = false;  // with each other
};

struct JointLimit {
    float lower, upper;
    bool enabled;
};

// In the library's units.
struct JointMotor {
    float strength;  // the most torque or force
    float speed;
    bool enabled;
};

int PhysicsWorld_CreateDistanceJoint(JointEnds ends, Point anchor_a, Point anchor_b);
int PhysicsWorld_CreateRopeJoint(JointEnds ends, Point anchor_a, Point anchor_b, float longest);
int PhysicsWorld_CreateRevoluteJoint(JointEnds ends, Point anchor, JointLimit degrees, JointMotor motor);
int PhysicsWorld_CreatePrismaticJoint(JointEnds ends, Point anchor, Point axis, JointLimit pixels,
                                      JointMotor motor);
// The local anchors are in metres, each in its body's frame.
int PhysicsWorld_CreatePulleyJoint(JointEnds ends, Point ground_a, Point ground_b, Point local_a,
                                   Point local_b, float ratio);
int PhysicsWorld_CreateWheelJoint(JointEnds ends, Point anchor, Point axis, JointMotor motor,
                                  JointSpring spring);
// Couples the second bodies of two revolute or prismatic joints, whatever the ends are.
int PhysicsWorld_CreateGearJoint(JointEnds ends, CPhysicsJoint& first, CPhysicsJoint& second, float ratio);
// The angle is anticlockwise, like image_angle.
int PhysicsWorld_CreateWeldJoint(JointEnds ends, Point anchor, float degrees, JointSpring spring);
int PhysicsWorld_CreateFrictionJoint(JointEnds ends, Point anchor, float most_force, float most_torque);

}  // namespace skl
