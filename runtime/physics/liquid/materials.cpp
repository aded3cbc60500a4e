// What the flags of particles and groups do.
#include <set>

#include "runtime/physics/library.h"
#include "runtime/physics/liquid/solver.h"

namespace skl {
namespace {

constexpr float kViscosity = 0.25f;
constexpr float kPowderStrength = 0.5f;
constexpr float kTensionStrength = 1.5f;
constexpr float kSolidStrength = 0.5f;
constexpr float kMixingRate = 0.25f;
constexpr float kBondStrength = 0.25f;

constexpr float kWeightAtStride = 1 - kParticleStride;
// In diameters. The diagonal of a group's lattice is 1.06.
constexpr float kElasticReach = 1.1f;

bool is_solid(const ParticleGroup* group) { return group && (group->flags & kGroupSolid); }

// Each channel of the one gives the other this part of their difference.
void mix(uint32_t& a, uint32_t& b, float part) {
    for (int shift = 0; shift < 32; shift += 8) {
        const int difference = static_cast<int>(b >> shift & 0xFF) - static_cast<int>(a >> shift & 0xFF);
        const auto moved = static_cast<uint32_t>(std::lround(static_cast<float>(difference) * part)) << shift;
        a += moved;
        b -= moved;
    }
}

}  // namespace

void LiquidSolver::apply_materials() {
    if (flags_ & kParticleViscous) apply_viscosity();
    if (flags_ & kParticlePowder) apply_powder();
    if (flags_ & kParticleTensile) apply_tension();
    if (flags_ & kParticleColourMixing) mix_colours();
    if (std::ranges::any_of(liquid_.groups, [](const auto& group) { return is_solid(group.get()); }))
        apply_solidity();
    for (const auto& group : liquid_.groups) {
        if (group && std::exchange(group->bonds_stale, false)) renew_bonds(*group);
    }
    hold_walls();
    apply_bonds();
}

void LiquidSolver::apply_viscosity() {
    const float drag = kViscosity * share_;
    for (const BodyContact& contact : contacts_) {
        if (liquid_.flags[contact.particle] & kParticleViscous)
            hand_to_body(contact, approach(contact) * (drag * contact.weight));
    }
    for (const ParticlePair& pair : pairs_) {
        if (!((liquid_.flags[pair.a] | liquid_.flags[pair.b]) & kParticleViscous)) continue;
        exchange(pair.a, pair.b,
                 (liquid_.velocities[pair.a] - liquid_.velocities[pair.b]) * (drag * pair.weight));
    }
}

void LiquidSolver::apply_powder() {
    for (const ParticlePair& pair : pairs_) {
        if (((liquid_.flags[pair.a] | liquid_.flags[pair.b]) & kParticlePowder) &&
            pair.weight > kWeightAtStride)
            exchange(pair.a, pair.b,
                     pair.normal * (kPowderStrength * push_ * (pair.weight - kWeightAtStride)));
    }
}

// Neighbours that drift further apart than a stride are drawn back.
void LiquidSolver::apply_tension() {
    for (const ParticlePair& pair : pairs_) {
        if (!(liquid_.flags[pair.a] & liquid_.flags[pair.b] & kParticleTensile)) continue;
        const float pull = pair.weight * std::max(kWeightAtStride - pair.weight, 0.0f);
        exchange(pair.a, pair.b, pair.normal * (-kTensionStrength * push_ * pull));
    }
}

void LiquidSolver::apply_solidity() {
    for (const ParticlePair& pair : pairs_) {
        const ParticleGroup *a = liquid_.owners[pair.a], *b = liquid_.owners[pair.b];
        if (a != b && (is_solid(a) || is_solid(b)))
            exchange(pair.a, pair.b, pair.normal * (kSolidStrength * push_ * pair.weight * pair.weight));
    }
}

void LiquidSolver::mix_colours() {
    for (const ParticlePair& pair : pairs_) {
        if (liquid_.flags[pair.a] & liquid_.flags[pair.b] & kParticleColourMixing)
            mix(liquid_.colours[pair.a], liquid_.colours[pair.b], kMixingRate * share_);
    }
}

// Bonds neighbours at their present distance. Those that are bonded already keep theirs.
void LiquidSolver::renew_bonds(ParticleGroup& group) {
    const std::vector<uint32_t>& flags = liquid_.flags;
    const auto can_bond = [&](int a, int b) {
        return (flags[a] & kBondedParticles) && (flags[b] & kBondedParticles);
    };
    std::erase_if(liquid_.bonds, [&](const ParticleBond& bond) { return !can_bond(bond.a, bond.b); });
    if (!(flags_ & kBondedParticles)) return;

    std::set<std::pair<int, int>> bonded;
    for (const ParticleBond& bond : liquid_.bonds) {
        if (liquid_.owners[bond.a] == &group) bonded.insert(std::minmax(bond.a, bond.b));
    }
    const float reach = kElasticReach * liquid_.diameter();
    ParticleGrid grid;
    std::vector<ParticlePair> neighbours;
    grid.build(std::span(liquid_.positions).subspan(group.first, group.count), reach);
    grid.find_pairs(neighbours);
    for (const ParticlePair& pair : neighbours) {
        const int a = group.first + pair.a, b = group.first + pair.b;
        const float length = (1 - pair.weight) * reach;
        const bool in_reach = length < liquid_.diameter() || (flags[a] & flags[b] & kParticleElastic);
        if (can_bond(a, b) && in_reach && !bonded.contains(std::minmax(a, b)))
            liquid_.bonds.push_back({a, b, length});
    }
}

// A bond corrects where its ends are about to be, which damps it too.
void LiquidSolver::apply_bonds() {
    const auto ahead = [&](int index) {
        return liquid_.positions[index] + liquid_.velocities[index] * seconds_;
    };
    const float rate = push_ / liquid_.diameter();
    for (const ParticleBond& bond : liquid_.bonds) {
        b2Vec2 along = to_library(ahead(bond.b) - ahead(bond.a));
        const float stretch = along.Normalize() - bond.length;
        const float part = std::clamp(kBondStrength * liquid_.owners[bond.a]->strength, 0.0f, 0.5f);
        exchange(bond.a, bond.b, to_point(along) * (-part * rate * stretch));
    }
}

void LiquidSolver::hold_walls() {
    if (!(flags_ & kParticleWall)) return;
    for (int index = 0; index < liquid_.size(); ++index) {
        if (liquid_.flags[index] & kParticleWall) liquid_.velocities[index] = {};
    }
}

// Keeps the group's momentum and spin, and takes away all other motion. The particles travel along chords, so
// that turning does not pull them apart.
void LiquidSolver::make_rigid(ParticleGroup& group, bool move) {
    const GroupMotion motion = liquid_.motion_of(group);
    const float angle = std::asin(std::clamp(motion.angular_velocity * seconds_, -1.0f, 1.0f));
    const b2Rot turn(angle);
    const auto velocity_at = [&](Point place) {
        const b2Vec2 arm = to_library(place - motion.centre);
        return motion.velocity + to_point(b2Mul(turn, arm) - arm) * (1 / seconds_);
    };
    for (int index = group.first; index < group.end(); ++index)
        liquid_.velocities[index] = velocity_at(liquid_.positions[index]);
    if (!move) return;
    group.position = group.position + velocity_at(group.position) * seconds_;
    group.angle += angle;
}

void LiquidSolver::make_groups_rigid(bool move) {
    for (const auto& group : liquid_.groups) {
        if (group && (group->flags & kGroupRigid)) make_rigid(*group, move);
    }
}

}  // namespace skl
