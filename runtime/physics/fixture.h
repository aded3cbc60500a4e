// Fixture definitions: a shape and a material, described once and then bound to any number of instances.
// Lengths are in metres. Nothing is checked against what the library accepts until a definition is bound.
#pragma once

#include <cstdint>
#include <vector>

#include "runtime/base/vector.h"

namespace skl {

inline constexpr size_t kMostPolygonPoints = 8;

struct FixtureShape {
    enum class Kind { None, Circle, Box, Edge, Polygon, Chain };

    static FixtureShape circle(float radius) { return {.kind = Kind::Circle, .radius = radius}; }
    static FixtureShape box(Point half_size);

    Kind kind = Kind::None;
    float radius = 0;
    std::vector<Point> points = {};
    bool loop = false;  // of a chain
};

struct CPhysicsFixture {
    int id = 0;
    FixtureShape shape = {};
    float density = 0;
    float friction = 0.2f;
    float restitution = 0;
    bool sensor = false;
    int16_t group = 0;

    // These count only for the binding that makes the body.
    float linear_damping = 0;
    float angular_damping = 0;
    bool awake = true;
    bool kinematic = false;
};

// Ids count from 1 and are never used again. Definitions outlast rooms.
CPhysicsFixture& PhysicsFixture_Create();
CPhysicsFixture* PhysicsFixture_Find(int id);
// The same, and raises when there is none.
CPhysicsFixture* PhysicsFixture_Require(int id);
bool PhysicsFixture_Delete(int id);
void PhysicsFixture_FreeAll();

void PhysicsFixture_SetCircleShape(CPhysicsFixture& fixture, float radius);
void PhysicsFixture_SetBoxShape(CPhysicsFixture& fixture, Point half_size);
void PhysicsFixture_SetEdgeShape(CPhysicsFixture& fixture, Point from, Point to);
void PhysicsFixture_SetPolygonShape(CPhysicsFixture& fixture);
void PhysicsFixture_SetChainShape(CPhysicsFixture& fixture, bool loop);

// False for a full polygon and for shapes that take no points. A point that makes a polygon concave raises,
// but stays.
bool PhysicsFixture_AddPoint(CPhysicsFixture& fixture, Point point);

}  // namespace skl
