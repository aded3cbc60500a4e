// Shows bodies and joints as the simulation sees them.
#pragma once

#include <cstdint>

namespace skl {

struct CPhysicsObject;
struct CPhysicsWorld;

enum PhysicsDebugFlag : uint32_t {
    kDebugShapes = 0x1,
    kDebugJoints = 0x2,
    kDebugCentresOfMass = 0x4,
    kDebugBoundingBoxes = 0x8,
    kDebugPairs = 0x40,
};

// In the library's colours, the last of which stays the drawing colour.
void PhysicsWorld_DrawDebug(CPhysicsWorld& world, uint32_t flags);

// The outlines of its circles and polygons, and its joints, in the current colour.
void PhysicsObject_DrawDebug(const CPhysicsObject& object);

}  // namespace skl
