#include "runtime/particles/emitter.h"

#include <span>

#include "runtime/base/vector.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/particles/state.h"

namespace skl {
namespace {

// Also a destroyed one.
ParticleEmitter* find_slot(int system_id, int index) {
    ParticleSystem* system = ParticleSystem_Get(system_id);
    return system && static_cast<size_t>(index) < system->emitters.size() ? &system->emitters[index]
                                                                          : nullptr;
}

ParticleEmitter* find_existing(int system, int index) {
    ParticleEmitter* emitter = find_slot(system, index);
    return emitter && emitter->exists ? emitter : nullptr;
}

bool check_room(const ParticleEmitter& emitter, int number) {
    if (number <= kMostParticles - std::ssize(emitter.particles)) return true;
    Error_Raise("Error: an emitter cannot hold more than %d particles", kMostParticles);
    return false;
}

// Both coordinates are from 0 to 1.
Point draw_in_unit_square(const EmitterRegion& region) {
    Point at;
    at.x = Particle_RandomInRange(0, 1, region.distribution);
    at.y = Particle_RandomInRange(0, 1, region.distribution);
    if (region.shape == EmitterShape::Line) return {at.x, at.x};
    if (region.distribution == ParticleDistribution::InverseGaussian) {
        // Along the edges, and not only in the corners.
        float& spread_evenly = Random_Real(1) < 0.5 ? at.x : at.y;
        spread_evenly = static_cast<float>(Random_Real(1));
    }
    return at;
}

bool shape_holds(EmitterShape shape, Point at) {
    const float dx = std::fabs(at.x - 0.5f), dy = std::fabs(at.y - 0.5f);
    if (shape == EmitterShape::Ellipse) return dy * dy + dx * dx <= 0.25f;
    return shape != EmitterShape::Diamond || dx + dy <= 0.5f;
}

Point draw_place(const EmitterRegion& region) {
    Point at = draw_in_unit_square(region);
    while (!shape_holds(region.shape, at)) at = draw_in_unit_square(region);
    return {region.xmin + (region.xmax - region.xmin) * at.x,
            region.ymin + (region.ymax - region.ymin) * at.y};
}

// Gives the new particles.
std::span<Particle> create_particles(int system_id, float x, float y, int type, int number) {
    ParticleSystem* system = ParticleSystem_Get(system_id);
    if (!system || !ParticleType_Exists(type)) {
        g_DebugConsole.Output("part_particles_create :: particle %s does not exist!\n",
                              system ? "type" : "system");
        return {};
    }
    if (system->emitters.empty()) ParticleEmitter_Create(system_id);
    ParticleEmitter& emitter = system->emitters[0];
    if (number <= 0 || !check_room(emitter, number)) return {};
    for (int i = 0; i < number; ++i) emitter.particles.push_back(Particle_Init(x, y, type));
    return std::span(emitter.particles).last(number);
}

}  // namespace

int ParticleEmitter_Create(int system_id) {
    ParticleSystem* system = ParticleSystem_Get(system_id);
    if (!system) return -1;
    std::vector<ParticleEmitter>& emitters = system->emitters;
    const auto index = std::ranges::find(emitters, false, &ParticleEmitter::exists) - emitters.begin();
    if (index == std::ssize(emitters)) emitters.emplace_back();
    emitters[index] = {};
    return static_cast<int>(index);
}

void ParticleEmitter_Destroy(int system, int index) {
    if (ParticleEmitter* emitter = find_existing(system, index)) emitter->exists = false;
}

void ParticleEmitter_DestroyAll(int system_id) {
    if (ParticleSystem* system = ParticleSystem_Get(system_id)) system->emitters.clear();
}

bool ParticleEmitter_Exists(int system, int index) { return find_existing(system, index) != nullptr; }

int ParticleEmitter_CountExisting() {
    int count = 0;
    for (const auto& system : g_Particles.systems) {
        if (system) count += std::ranges::count(system->emitters, true, &ParticleEmitter::exists);
    }
    return count;
}

void ParticleEmitter_Clear(int system, int index) {
    if (ParticleEmitter* emitter = find_existing(system, index)) emitter->settings = {};
}

void ParticleEmitter_SetRegion(int system, int index, float xmin, float xmax, float ymin, float ymax,
                               EmitterShape shape, ParticleDistribution distribution) {
    if (ParticleEmitter* emitter = find_existing(system, index))
        emitter->settings.region = {xmin, xmax, ymin, ymax, shape, distribution};
}

void ParticleEmitter_SetStream(int system, int index, int type, int number) {
    if (ParticleEmitter* emitter = find_slot(system, index)) {
        emitter->settings.type = type;
        emitter->settings.number = number;
    } else if (ParticleSystem_Exists(system)) {
        g_DebugConsole.Output("part_emitter_stream :: specified emitter does not exist\n");
    } else {
        g_DebugConsole.Output("part_emitter_stream :: particle system does not exist!\n");
    }
}

void ParticleEmitter_Burst(int system, int index, int type, int number) {
    ParticleEmitter* emitter = find_existing(system, index);
    if (!emitter || !ParticleType_Exists(type)) return;
    if (number < 0) number = Random_Int(number) == 0 ? 1 : 0;
    if (!check_room(*emitter, number)) return;
    for (int i = 0; i < number; ++i) {
        const Point at = draw_place(emitter->settings.region);
        emitter->particles.push_back(Particle_Init(at.x, at.y, type));
    }
}

void ParticleSystem_RepeatBursts(int system) {
    for (int index = 0; const ParticleEmitter* emitter = find_slot(system, index); ++index) {
        const EmitterSettings& settings = emitter->settings;
        if (settings.mode == EmitterMode::Burst)
            ParticleEmitter_Burst(system, index, settings.type, settings.number);
    }
}

void ParticleSystem_CreateParticles(int system, float x, float y, int type, int number) {
    create_particles(system, x, y, type, number);
}

void ParticleSystem_CreateParticlesColour(int system, float x, float y, int type, uint32_t colour,
                                          int number) {
    for (Particle& particle : create_particles(system, x, y, type, number)) particle.colour = colour;
}

}  // namespace skl
