// The two steps of a binding, for bodies that are made with more than one definition says.
#pragma once

#include "runtime/physics/shapes.h"

namespace skl {

// At the place of the instance, which the offset in pixels parts from the body's origin.
CPhysicsObject& PhysicsObject_Create(CPhysicsWorld& world, CInstance& instance, b2BodyDef body, Point offset,
                                     int category_slot);

// Under the body's next id. The shapes are those of the definition, shifted.
BoundFixture& PhysicsObject_AddFixture(CPhysicsObject& object, const FixtureOrigin& origin,
                                       const LibraryShapes& shapes, CollisionFilter filter);

}  // namespace skl
