// Box2D, and the way between its objects and ours. No header that other modules use includes this one.
#pragma once

#include <box2d/box2d.h>

#include "runtime/physics/body.h"
#include "runtime/physics/checks.h"
#include "runtime/physics/world.h"

namespace skl {

inline b2Vec2 to_library(Point point) { return {point.x, point.y}; }
inline Point to_point(b2Vec2 vector) { return {vector.x, vector.y}; }

inline CPhysicsObject& object_of(b2Body& body) {
    return *reinterpret_cast<CPhysicsObject*>(body.GetUserData().pointer);
}

inline BoundFixture& binding_of(b2Fixture& fixture) {
    return *reinterpret_cast<BoundFixture*>(fixture.GetUserData().pointer);
}

inline bool is_dynamic(const b2Body& body) { return body.GetType() == b2_dynamicBody; }

// The visitor may destroy the body that it is given.
template <typename Visit>
void for_each_object(CPhysicsWorld& world, Visit visit) {
    for (b2Body* next = world.library->GetBodyList(); next;)
        visit(object_of(*std::exchange(next, next->GetNext())));
}

}  // namespace skl
