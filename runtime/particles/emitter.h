// Emitters, which make particles and hold them while they live. An emitter's index counts within its system.
#pragma once

#include <string>
#include <vector>

#include "runtime/particles/particle.h"

namespace skl {

// Scripts see the numbers of both. Any other shape is a rectangle.
enum class EmitterMode { Unset = -1, Stream, Burst };
enum class EmitterShape { Rectangle, Ellipse, Diamond, Line };

// Relative to the system.
struct EmitterRegion {
    float xmin = 0, xmax = 0, ymin = 0, ymax = 0;
    EmitterShape shape = EmitterShape::Rectangle;
    ParticleDistribution distribution = ParticleDistribution::Linear;
};

struct EmitterSettings {
    std::string name;
    EmitterMode mode = EmitterMode::Unset;
    int number = 0;  // a negative number is one particle with a chance of 1 in that
    EmitterRegion region;
    int type = 0;
};

struct ParticleEmitter {
    EmitterSettings settings;
    std::vector<Particle> particles;  // oldest first
    bool exists = true;               // a destroyed emitter keeps its particles until its slot is used again
};

// Of one emitter. Asking for more raises an error, before memory runs out.
inline constexpr int kMostParticles = 1 << 22;

// -1 for a system that does not exist.
int ParticleEmitter_Create(int system);
void ParticleEmitter_Destroy(int system, int emitter);
void ParticleEmitter_DestroyAll(int system);  // and their particles
bool ParticleEmitter_Exists(int system, int emitter);
int ParticleEmitter_CountExisting();  // in all systems

void ParticleEmitter_Clear(int system, int emitter);
void ParticleEmitter_SetRegion(int system, int emitter, float xmin, float xmax, float ymin, float ymax,
                               EmitterShape shape, ParticleDistribution distribution);
void ParticleEmitter_SetStream(int system, int emitter, int type, int number);
void ParticleEmitter_Burst(int system, int emitter, int type, int number);

// Every emitter in burst mode bursts once more.
void ParticleSystem_RepeatBursts(int system);

// At one point. They go to emitter 0, which is made if the system has none.
void ParticleSystem_CreateParticles(int system, float x, float y, int type, int number);
void ParticleSystem_CreateParticlesColour(int system, float x, float y, int type, uint32_t colour,
                                          int number);

}  // namespace skl
