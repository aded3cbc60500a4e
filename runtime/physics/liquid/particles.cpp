// Single particles, regions, and the settings that all particles share.
#include "runtime/physics/liquid/particles.h"

#include "runtime/physics/shapes.h"

namespace skl {
namespace {

constexpr float kLeastRadius = 1e-4f, kMostRadius = 1e3f;  // metres
constexpr float kLeastDensity = 1e-9f;

bool has_particle(const Liquid& liquid, int index) { return index >= 0 && index < liquid.size(); }

int doom_within(Liquid& liquid, const FixtureShape& region, Point centre) {
    const LibraryShapes shapes = Shape_Build(region, centre);
    if (!Physics_Check(!shapes.empty(), "the region has an area")) return 0;
    int found = 0;
    for (int index = 0; index < liquid.size(); ++index) {
        if (!Shape_Contains(*shapes[0], liquid.positions[index])) continue;
        liquid.doomed[index] = true;
        ++found;
    }
    return found;
}

}  // namespace

int PhysicsWorld_CreateParticle(CPhysicsWorld& world, ParticleDefinition particle) {
    particle.position = world.to_metres(particle.position);
    particle.velocity = world.to_metres(particle.velocity);
    if (!Physics_Check(Physics_IsPlace(particle.position) && Physics_IsQuantity(particle.velocity),
                       "position and velocity are in range"))
        return -1;
    return world.liquid->add(particle);
}

void PhysicsWorld_SetParticleFlags(CPhysicsWorld& world, int index, uint32_t flags) {
    Liquid& liquid = *world.liquid;
    if (!has_particle(liquid, index)) return;
    const uint32_t changed = std::exchange(liquid.flags[index], flags) ^ flags;
    if ((changed & kBondedParticles) && liquid.owners[index]) liquid.owners[index]->bonds_stale = true;
}

void PhysicsWorld_SetParticleFlagsByCategory(CPhysicsWorld& world, int category, uint32_t flags) {
    for (int index = 0; index < world.liquid->size(); ++index) {
        if (world.liquid->is_of_category(index, category)) PhysicsWorld_SetParticleFlags(world, index, flags);
    }
}

void PhysicsWorld_DeleteParticle(CPhysicsWorld& world, int index) {
    if (has_particle(*world.liquid, index)) world.liquid->doomed[index] = true;
}

int PhysicsWorld_DeleteParticlesInBox(CPhysicsWorld& world, Point centre, Point half_size) {
    return doom_within(*world.liquid, FixtureShape::box(world.to_metres(half_size)), world.to_metres(centre));
}

int PhysicsWorld_DeleteParticlesInCircle(CPhysicsWorld& world, Point centre, float radius) {
    return doom_within(*world.liquid, FixtureShape::circle(world.to_metres(radius)), world.to_metres(centre));
}

int PhysicsWorld_DeleteParticlesInPolygon(CPhysicsWorld& world, std::vector<Point> points) {
    points.resize(std::min(points.size(), kMostPolygonPoints));
    for (Point& point : points) point = world.to_metres(point);
    return doom_within(*world.liquid, {.kind = FixtureShape::Kind::Polygon, .points = points}, {});
}

void PhysicsWorld_SetParticleMaxCount(CPhysicsWorld& world, int count) {
    if (Physics_Check(count >= 0, "count >= 0")) world.liquid->max_count = count;
}

void PhysicsWorld_SetParticleRadius(CPhysicsWorld& world, float radius) {
    const float metres = world.to_metres(radius);
    if (Physics_Check(metres >= kLeastRadius && metres <= kMostRadius, "radius is in range"))
        world.liquid->radius = metres;
}

void PhysicsWorld_SetParticleDensity(CPhysicsWorld& world, float density) {
    if (Physics_Check(density >= kLeastDensity && Physics_IsAmount(density), "density > 0"))
        world.liquid->density = density;
}

void PhysicsWorld_SetParticleDamping(CPhysicsWorld& world, float damping) {
    if (Physics_Check(Physics_IsAmount(damping), "damping >= 0")) world.liquid->damping = damping;
}

void PhysicsWorld_SetParticleGravityScale(CPhysicsWorld& world, float scale) {
    if (Physics_Check(Physics_IsLength(scale), "gravity scale is in range"))
        world.liquid->gravity_scale = scale;
}

}  // namespace skl
