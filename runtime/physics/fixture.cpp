#include "runtime/physics/fixture.h"

#include <unordered_map>

#include "runtime/core/reports/error.h"

namespace skl {
namespace {

using ShapeKind = FixtureShape::Kind;

struct FixtureTable {
    std::unordered_map<int, CPhysicsFixture> by_id;
    int last_id = 0;
} g_fixtures;

// Clockwise as seen on the screen. Points in a line pass.
bool is_convex_and_clockwise(const std::vector<Point>& points) {
    constexpr float kTolerance = 0.00001f;
    for (size_t from = 0; from < points.size(); ++from) {
        const size_t to = (from + 1) % points.size();
        const Point edge = points[to] - points[from];
        for (size_t other = 0; other < points.size(); ++other) {
            if (other == from || other == to) continue;
            const Point reach = points[other] - points[from];
            if (!(edge.x * reach.y - edge.y * reach.x > -kTolerance)) return false;
        }
    }
    return true;
}

bool add_polygon_point(CPhysicsFixture& fixture, Point point) {
    std::vector<Point>& points = fixture.shape.points;
    if (points.size() == kMostPolygonPoints) return false;
    points.push_back(point);
    if (is_convex_and_clockwise(points)) return true;
    Error_Raise("ERROR: The polygon shape for fixture %d is concave or ordered anti-clockwise", fixture.id);
    return false;
}

}  // namespace

FixtureShape FixtureShape::box(Point half_size) {
    const auto [x, y] = half_size;
    return {.kind = ShapeKind::Box, .points = {{-x, -y}, {x, -y}, {x, y}, {-x, y}}};
}

CPhysicsFixture& PhysicsFixture_Create() {
    const int id = ++g_fixtures.last_id;
    return g_fixtures.by_id[id] = {.id = id};
}

CPhysicsFixture* PhysicsFixture_Find(int id) {
    const auto found = g_fixtures.by_id.find(id);
    return found == g_fixtures.by_id.end() ? nullptr : &found->second;
}

CPhysicsFixture* PhysicsFixture_Require(int id) {
    CPhysicsFixture* fixture = PhysicsFixture_Find(id);
    if (!fixture) Error_Raise("The physics fixture does not exist");
    return fixture;
}

bool PhysicsFixture_Delete(int id) { return g_fixtures.by_id.erase(id) > 0; }

void PhysicsFixture_FreeAll() { g_fixtures = {}; }

void PhysicsFixture_SetCircleShape(CPhysicsFixture& fixture, float radius) {
    fixture.shape = FixtureShape::circle(radius);
}

void PhysicsFixture_SetBoxShape(CPhysicsFixture& fixture, Point half_size) {
    fixture.shape = FixtureShape::box(half_size);
}

void PhysicsFixture_SetEdgeShape(CPhysicsFixture& fixture, Point from, Point to) {
    fixture.shape = {.kind = ShapeKind::Edge, .points = {from, to}};
}

void PhysicsFixture_SetPolygonShape(CPhysicsFixture& fixture) {
    fixture.shape = {.kind = ShapeKind::Polygon};
}

void PhysicsFixture_SetChainShape(CPhysicsFixture& fixture, bool loop) {
    fixture.shape = {.kind = ShapeKind::Chain, .loop = loop};
}

bool PhysicsFixture_AddPoint(CPhysicsFixture& fixture, Point point) {
    switch (fixture.shape.kind) {
        case ShapeKind::None:
            Error_Raise("physics_fixture_add_point called without shape having been set");
            return false;
        case ShapeKind::Polygon: return add_polygon_point(fixture, point);
        case ShapeKind::Chain: fixture.shape.points.push_back(point); return true;
        default: return false;
    }
}

}  // namespace skl
