// What scripts do with the liquid. Lengths are in pixels, speeds in pixels a second and angles in degrees.
// An index or a group's handle that names nothing is ignored, and reads as 0.
#pragma once

#include "runtime/graphics/textures/quads.h"
#include "runtime/physics/liquid/liquid.h"
#include "runtime/physics/world.h"

namespace skl {

class CSprite;
class IBuffer;

// The alpha wraps around, unlike that of anything drawn.
inline uint32_t Liquid_PackColour(uint32_t colour, float alpha) {
    return (colour & kColourMask) | static_cast<uint32_t>(to_int(alpha * 255)) << 24;
}

// Gives the index, or -1. Indices fall as particles before them are removed.
int PhysicsWorld_CreateParticle(CPhysicsWorld& world, ParticleDefinition particle);
void PhysicsWorld_SetParticleFlags(CPhysicsWorld& world, int index, uint32_t flags);
// Here and in drawing, category 0 stands for all.
void PhysicsWorld_SetParticleFlagsByCategory(CPhysicsWorld& world, int category, uint32_t flags);

// Particles stay until the next step. Those for a region give how many they found.
void PhysicsWorld_DeleteParticle(CPhysicsWorld& world, int index);
int PhysicsWorld_DeleteParticlesInBox(CPhysicsWorld& world, Point centre, Point half_size);
int PhysicsWorld_DeleteParticlesInCircle(CPhysicsWorld& world, Point centre, float radius);
int PhysicsWorld_DeleteParticlesInPolygon(CPhysicsWorld& world, std::vector<Point> points);

void PhysicsWorld_SetParticleMaxCount(CPhysicsWorld& world, int count);
void PhysicsWorld_SetParticleRadius(CPhysicsWorld& world, float radius);
void PhysicsWorld_SetParticleDensity(CPhysicsWorld& world, float density);
void PhysicsWorld_SetParticleDamping(CPhysicsWorld& world, float damping);
void PhysicsWorld_SetParticleGravityScale(CPhysicsWorld& world, float scale);

// Leaves the shape as it is. The angle is anticlockwise, but the angular velocity clockwise.
void PhysicsWorld_BeginParticleGroup(CPhysicsWorld& world, const ParticleGroupDefinition& group);
void PhysicsWorld_SetGroupShapeCircle(CPhysicsWorld& world, float radius);
void PhysicsWorld_SetGroupShapeBox(CPhysicsWorld& world, Point half_size);
void PhysicsWorld_SetGroupShapePolygon(CPhysicsWorld& world);
void PhysicsWorld_AddGroupPoint(CPhysicsWorld& world, Point point);
// Fills the shape and gives the lowest free handle. Without a usable shape the group is empty.
int PhysicsWorld_EndParticleGroup(CPhysicsWorld& world);

// A handle lasts until one of these two frees it, even if the group has no particles left.
void PhysicsWorld_JoinParticleGroups(CPhysicsWorld& world, int kept, int absorbed);
void PhysicsWorld_DeleteParticleGroup(CPhysicsWorld& world, int handle);

void PhysicsWorld_SetGroupFlags(CPhysicsWorld& world, int handle, uint32_t flags);

struct GroupValues {
    int first = 0, count = 0;
    int32_t flags = 0;
    float x = 0, y = 0, angle = 0;
    float centre_x = 0, centre_y = 0;
    float velocity_x = 0, velocity_y = 0, angular_velocity = 0;
    float mass = 0, inertia = 0;  // in the library's units
};
GroupValues PhysicsWorld_GetGroupValues(const CPhysicsWorld& world, int handle);

// Each particle's values are written in this order.
enum ParticleData : uint32_t {
    kDataFlags = 0x1,
    kDataPosition = 0x2,
    kDataVelocity = 0x4,
    kDataColour = 0x8,  // with red in bits 16 to 23
    kDataCategory = 0x10,
};
// At the buffer's position, which stays where it is.
void PhysicsWorld_WriteParticleData(const CPhysicsWorld& world, IBuffer& buffer, uint32_t wanted, int first,
                                    int count);

struct ParticleSelection {
    uint32_t type_mask;  // plain water always matches
    int category;
};
// Each in its own colour.
void PhysicsWorld_DrawParticles(const CPhysicsWorld& world, ParticleSelection selection,
                                const CSprite& sprite, int frame);
// The transform's position is ignored, and its angle is in radians.
void PhysicsWorld_DrawParticlesExt(const CPhysicsWorld& world, ParticleSelection selection,
                                   const CSprite& sprite, int frame, const QuadTransform& transform,
                                   uint32_t colour, float alpha);

}  // namespace skl
