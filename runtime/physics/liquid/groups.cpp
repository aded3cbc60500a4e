// Groups of particles: describing, filling, joining and measuring them.
#include <numeric>

#include "runtime/physics/liquid/particles.h"
#include "runtime/physics/shapes.h"

namespace skl {
namespace {

// A shape's bounding box may hold more places than the shape does.
constexpr double kMostLatticePlaces = 4.0 * kMostParticles;

// The places of the lattice that lie in the shape, row by row, in the shape's frame.
std::vector<b2Vec2> lattice_in(const FixtureShape& outline, float stride) {
    const LibraryShapes shapes = Shape_Build(outline);
    if (!Physics_Check(!shapes.empty(), "the group's shape has an area")) return {};
    b2AABB box;
    shapes[0]->ComputeAABB(&box, {b2Vec2_zero, b2Rot(0)}, 0);
    const double left = std::floor(box.lowerBound.x / stride), top = std::floor(box.lowerBound.y / stride);
    const double columns = std::ceil(box.upperBound.x / stride) - left + 1;
    const double rows = std::ceil(box.upperBound.y / stride) - top + 1;
    if (!Physics_Check(columns * rows <= kMostLatticePlaces, "the group's shape is small enough to fill"))
        return {};

    std::vector<b2Vec2> places;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const Point place =
                Point{static_cast<float>(left + column), static_cast<float>(top + row)} * stride;
            if (Shape_Contains(*shapes[0], place)) places.push_back(to_library(place));
        }
    }
    return places;
}

}  // namespace

void PhysicsWorld_BeginParticleGroup(CPhysicsWorld& world, const ParticleGroupDefinition& group) {
    ParticleGroupDefinition next = group;
    next.particle.position = world.to_metres(group.particle.position);
    next.particle.velocity = world.to_metres(group.particle.velocity);
    next.angle = -Physics_ToRadians(group.angle);
    next.angular_velocity = Physics_ToRadians(group.angular_velocity);
    next.shape = world.liquid->next_group.shape;
    if (Physics_Check(Physics_IsPlace(next.particle.position) && Physics_IsQuantity(next.particle.velocity) &&
                          Physics_IsQuantity(next.angle) && Physics_IsLength(next.angular_velocity) &&
                          Physics_IsQuantity(next.strength),
                      "the group's place, motion and strength are in range"))
        world.liquid->next_group = next;
}

void PhysicsWorld_SetGroupShapeCircle(CPhysicsWorld& world, float radius) {
    world.liquid->next_group.shape = FixtureShape::circle(world.to_metres(radius));
}

void PhysicsWorld_SetGroupShapeBox(CPhysicsWorld& world, Point half_size) {
    const auto or_one = [](float half) { return half == 0 ? 1 : half; };
    world.liquid->next_group.shape =
        FixtureShape::box(world.to_metres({or_one(half_size.x), or_one(half_size.y)}));
}

void PhysicsWorld_SetGroupShapePolygon(CPhysicsWorld& world) {
    world.liquid->next_group.shape = {.kind = FixtureShape::Kind::Polygon};
}

void PhysicsWorld_AddGroupPoint(CPhysicsWorld& world, Point point) {
    FixtureShape& shape = world.liquid->next_group.shape;
    if (shape.kind == FixtureShape::Kind::Polygon && shape.points.size() < kMostPolygonPoints)
        shape.points.push_back(world.to_metres(point));
}

int PhysicsWorld_EndParticleGroup(CPhysicsWorld& world) {
    Liquid& liquid = *world.liquid;
    const ParticleGroupDefinition& definition = liquid.next_group;
    const std::vector<b2Vec2> places = lattice_in(definition.shape, liquid.stride());
    auto group = std::make_unique<ParticleGroup>(ParticleGroup{.flags = definition.flags,
                                                               .strength = definition.strength,
                                                               .position = definition.particle.position,
                                                               .angle = definition.angle});
    const b2Rot turn(definition.angle);
    for (const b2Vec2 place : places) {
        const b2Vec2 arm = b2Mul(turn, place);
        ParticleDefinition particle = definition.particle;
        particle.position = particle.position + to_point(arm);
        particle.velocity = particle.velocity + to_point(b2Cross(definition.angular_velocity, arm));
        if (liquid.add(particle, group.get()) < 0) break;
    }
    return put_in_free_slot(liquid.groups, std::move(group));
}

void PhysicsWorld_JoinParticleGroups(CPhysicsWorld& world, int kept, int absorbed) {
    Liquid& liquid = *world.liquid;
    ParticleGroup *to = slot_at(liquid.groups, kept), *from = slot_at(liquid.groups, absorbed);
    if (!to || !from || to == from) return;

    // The absorbed run moves to just behind the other.
    std::vector<int> order(liquid.size());
    std::iota(order.begin(), order.end(), 0);
    const auto start = order.begin() + from->first, end = start + from->count,
               seam = order.begin() + to->end();
    if (seam <= start)
        std::rotate(seam, start, end);
    else
        std::rotate(start, end, seam);
    std::fill_n(liquid.owners.begin() + from->first, from->count, to);
    liquid.groups[absorbed].reset();
    liquid.rearrange(order);
    to->bonds_stale = true;
}

void PhysicsWorld_DeleteParticleGroup(CPhysicsWorld& world, int handle) {
    Liquid& liquid = *world.liquid;
    const ParticleGroup* group = slot_at(liquid.groups, handle);
    if (!group) return;
    std::fill_n(liquid.doomed.begin() + group->first, group->count, true);
    std::fill_n(liquid.owners.begin() + group->first, group->count, nullptr);
    liquid.groups[handle].reset();
}

void PhysicsWorld_SetGroupFlags(CPhysicsWorld& world, int handle, uint32_t flags) {
    if (ParticleGroup* group = slot_at(world.liquid->groups, handle)) group->flags = flags;
}

GroupValues PhysicsWorld_GetGroupValues(const CPhysicsWorld& world, int handle) {
    const ParticleGroup* group = slot_at(world.liquid->groups, handle);
    if (!group) return {};
    const GroupMotion motion = world.liquid->motion_of(*group);
    return {.first = group->first,
            .count = group->count,
            .flags = static_cast<int32_t>(group->flags),
            .x = world.to_pixels(group->position.x),
            .y = world.to_pixels(group->position.y),
            .angle = Physics_ToDegrees(group->angle),
            .centre_x = world.to_pixels(motion.centre.x),
            .centre_y = world.to_pixels(motion.centre.y),
            .velocity_x = world.to_pixels(motion.velocity.x),
            .velocity_y = world.to_pixels(motion.velocity.y),
            .angular_velocity = Physics_ToDegrees(motion.angular_velocity),
            .mass = motion.mass,
            .inertia = motion.inertia};
}

}  // namespace skl
