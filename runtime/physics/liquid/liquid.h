// The liquid particles of a world, in metres. They are kept in parallel arrays, where each group is one run.
#pragma once

#include <cstdint>
#include <span>

#include "runtime/base/slots.h"
#include "runtime/physics/fixture.h"

namespace skl {

// Without any, a particle is water. Other bits are kept, and mean nothing.
enum ParticleFlag : uint32_t {
    kParticleWall = 0x1,           // never moves
    kParticleSpring = 0x2,         // keeps its distance from its four neighbours in its group
    kParticleElastic = 0x4,        // and from the diagonal ones, so that the group keeps its shape
    kParticleViscous = 0x8,        // drags along what it touches
    kParticlePowder = 0x10,        // scatters, without pressure
    kParticleTensile = 0x20,       // clings to its like
    kParticleColourMixing = 0x40,  // trades colour with its like

    kBondedParticles = kParticleSpring | kParticleElastic,
};

enum ParticleGroupFlag : uint32_t {
    kGroupSolid = 0x1,  // pushes other particles away
    kGroupRigid = 0x2,  // moves as one piece
};

// How far apart a group's particles start, in diameters. At this spacing there is just no pressure.
inline constexpr float kParticleStride = 0.75f;
// Whatever the maximum count says, so that no script can exhaust the memory.
inline constexpr int kMostParticles = 1 << 20;

struct ParticleGroup {
    int end() const { return first + count; }

    int first = 0, count = 0;
    uint32_t flags = 0;
    float strength = 1;  // of its bonds
    Point position;      // these two follow the particles only while the group is rigid
    float angle = 0;
    bool bonds_stale = true;
};

struct ParticleDefinition {
    uint32_t flags = 0;
    Point position = {}, velocity = {};
    uint32_t colour = 0;  // packed
    int32_t category = 0;
};

struct ParticleGroupDefinition {
    ParticleDefinition particle;  // the one at the group's origin
    uint32_t flags = 0;
    float angle = 0, angular_velocity = 0;
    float strength = 1;
    FixtureShape shape = {};
};

// Between spring or elastic particles of one group.
struct ParticleBond {
    int a, b;
    float length;
};

struct GroupMotion {
    float mass = 0, inertia = 0;
    Point centre, velocity;
    float angular_velocity = 0;
};

struct Liquid {
    int size() const { return static_cast<int>(positions.size()); }
    float diameter() const { return 2 * radius; }
    float stride() const { return kParticleStride * diameter(); }
    float particle_mass() const { return density * stride() * stride(); }
    bool is_of_category(int index, int category) const {
        return category == 0 || categories[index] == category;
    }

    // Gives the index, or -1 when there is no room for it.
    int add(const ParticleDefinition& particle, ParticleGroup* group = nullptr);
    // Keeps only these particles, in this order, which must leave each group in one run.
    void rearrange(std::span<const int> order);
    void remove_doomed();
    GroupMotion motion_of(const ParticleGroup& group) const;

    float radius = 1;
    float density = 1;
    float damping = 1;
    float gravity_scale = 1;
    int max_count = 0;  // 0 for no limit

    std::vector<uint32_t> flags;
    std::vector<Point> positions, velocities;
    std::vector<uint32_t> colours;
    std::vector<int32_t> categories;
    std::vector<ParticleGroup*> owners;  // null for a single particle
    std::vector<uint8_t> doomed;         // to be removed by the next step

    Slots<ParticleGroup> groups;
    std::vector<ParticleBond> bonds;
    ParticleGroupDefinition next_group;
};

}  // namespace skl
