// Where the liquid meets bodies. It meets all that are not sensors, whatever their collision events.
#include "runtime/physics/library.h"
#include "runtime/physics/liquid/solver.h"

namespace skl {
namespace {

constexpr float kMostContactWeight = 2;  // deep inside a body
// In diameters. A body that moved further was put there, and did not sweep the liquid before it.
constexpr float kLongestCarry = 2;
// In diameters: how far outside a surface a particle is stopped.
constexpr float kSkin = 0.01f;

// In the shape's frame.
struct Gap {
    float distance;  // negative inside
    b2Vec2 outwards;
};

Gap gap_to_point(b2Vec2 point, b2Vec2 nearest) {
    b2Vec2 outwards = point - nearest;
    const float distance = outwards.Normalize();
    return {distance, distance > 0 ? outwards : b2Vec2(0, -1)};
}

Gap gap_to_segment(b2Vec2 point, b2Vec2 from, b2Vec2 to) {
    const b2Vec2 along = to - from;
    return gap_to_point(point,
                        from + b2Clamp(b2Dot(point - from, along) / along.LengthSquared(), 0.f, 1.f) * along);
}

Gap gap_to_polygon(b2Vec2 point, const b2PolygonShape& polygon) {
    Gap inside{-b2_maxFloat, b2Vec2_zero}, outside{b2_maxFloat, b2Vec2_zero};
    for (int i = 0; i < polygon.m_count; ++i) {
        const b2Vec2 corner = polygon.m_vertices[i];
        const float height = b2Dot(polygon.m_normals[i], point - corner);
        if (height > inside.distance) inside = {height, polygon.m_normals[i]};
        if (height <= 0) continue;
        const Gap gap = gap_to_segment(point, corner, polygon.m_vertices[(i + 1) % polygon.m_count]);
        if (gap.distance < outside.distance) outside = gap;
    }
    return inside.distance > b2_epsilon ? outside : inside;
}

Gap gap_to(const b2Shape& shape, b2Vec2 point) {
    if (shape.GetType() == b2Shape::e_polygon)
        return gap_to_polygon(point, static_cast<const b2PolygonShape&>(shape));
    if (shape.GetType() == b2Shape::e_edge) {
        const auto& edge = static_cast<const b2EdgeShape&>(shape);
        return gap_to_segment(point, edge.m_vertex1, edge.m_vertex2);
    }
    const Gap to_centre = gap_to_point(point, static_cast<const b2CircleShape&>(shape).m_p);
    return {to_centre.distance - shape.m_radius, to_centre.outwards};
}

// The speed that a unit impulse along the direction gives the body at that point.
float inverse_mass_at(const b2Body& body, b2Vec2 point, b2Vec2 direction) {
    if (!is_dynamic(body)) return 0;
    const float inertia = body.GetInertia() - body.GetMass() * body.GetLocalCenter().LengthSquared();
    const float lever = b2Cross(point - body.GetWorldCenter(), direction);
    return 1 / body.GetMass() + (inertia > 0 ? lever * lever / inertia : 0);
}

// Where the point would be had it moved with the body since the liquid last saw that. From there a particle's
// path cannot miss a surface that has come towards it.
b2Vec2 carried(b2Body& body, b2Vec2 point, float farthest) {
    const CPhysicsObject::Pose seen = object_of(body).seen_by_liquid;
    if (seen.position == to_point(body.GetPosition()) && seen.angle == body.GetAngle()) return point;
    const b2Vec2 moved = body.GetWorldPoint(b2MulT({to_library(seen.position), b2Rot(seen.angle)}, point));
    return b2Distance(moved, point) <= farthest ? moved : point;
}

// A particle's way in this substep, and the surface that it meets.
struct Crossing {
    b2Vec2 start, end;
    b2Vec2 hit, normal;
};

}  // namespace

void LiquidSolver::find_body_contacts() {
    contacts_.clear();
    for (b2Body* body = world_.library->GetBodyList(); body; body = body->GetNext()) {
        if (!body->IsEnabled()) continue;
        for (b2Fixture* fixture = body->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
            if (!fixture->IsSensor()) add_body_contacts(*fixture);
        }
    }
}

void LiquidSolver::add_body_contacts(b2Fixture& fixture) {
    const b2Body& body = *fixture.GetBody();
    const float diameter = liquid_.diameter();
    const Point margin = {diameter, diameter};
    const b2AABB& box = fixture.GetAABB(0);
    grid_.find_in_box(to_point(box.lowerBound) - margin, to_point(box.upperBound) + margin, nearby_);
    for (const int particle : nearby_) {
        const b2Vec2 position = to_library(liquid_.positions[particle]);
        const Gap gap = gap_to(*fixture.GetShape(), body.GetLocalPoint(position));
        if (!(gap.distance < diameter)) continue;
        const b2Vec2 normal = -body.GetWorldVector(gap.outwards);
        contacts_.push_back({particle, &fixture, std::min(1 - gap.distance / diameter, kMostContactWeight),
                             to_point(normal),
                             1 / (1 / liquid_.particle_mass() + inverse_mass_at(body, position, normal))});
    }
}

void LiquidSolver::note_body_poses() {
    for_each_object(world_, [](CPhysicsObject& object) {
        object.seen_by_liquid = {to_point(object.body->GetPosition()), object.body->GetAngle()};
    });
}

Point LiquidSolver::approach(const BodyContact& contact) const {
    const b2Vec2 position = to_library(liquid_.positions[contact.particle]);
    return liquid_.velocities[contact.particle] -
           to_point(contact.fixture->GetBody()->GetLinearVelocityFromWorldPoint(position));
}

// Lessens the approach by this velocity, shared between the two by their masses.
void LiquidSolver::hand_to_body(const BodyContact& contact, Point velocity) {
    Point& own = liquid_.velocities[contact.particle];
    const Point impulse = velocity * contact.mass;
    if (impulse == Point{} || !Physics_IsQuantity(velocity)) return;
    own = own - impulse * (1 / liquid_.particle_mass());
    contact.fixture->GetBody()->ApplyLinearImpulse(to_library(impulse),
                                                   to_library(liquid_.positions[contact.particle]), true);
}

// `respond` gives the place where a particle that crosses a surface is to end instead.
template <typename Respond>
bool LiquidSolver::cast_at_bodies(Respond respond) {
    bool any = false;
    for (const BodyContact& contact : contacts_) {
        b2Body& body = *contact.fixture->GetBody();
        const b2Vec2 position = to_library(liquid_.positions[contact.particle]);
        Point& velocity = liquid_.velocities[contact.particle];
        const b2RayCastInput way{carried(body, position, kLongestCarry * liquid_.diameter()),
                                 position + seconds_ * to_library(velocity), 1};
        b2RayCastOutput hit;
        if (way.p1 == way.p2 || !contact.fixture->RayCast(&hit, way, 0)) continue;
        any = true;
        const b2Vec2 end = respond({way.p1, way.p2, way.p1 + hit.fraction * (way.p2 - way.p1), hit.normal});
        const Point allowed = to_point(end - position) * (1 / seconds_);
        hand_to_body(contact, velocity - allowed);
        velocity = allowed;  // however light the body is
    }
    return any;
}

bool LiquidSolver::slide_along_bodies() {
    const float skin = kSkin * liquid_.diameter();
    return cast_at_bodies([skin](const Crossing& way) {
        return way.end + (b2Dot(way.hit - way.end, way.normal) + skin) * way.normal;
    });
}

void LiquidSolver::stop_at_bodies() {
    cast_at_bodies([](const Crossing& way) { return way.start; });
}

}  // namespace skl
