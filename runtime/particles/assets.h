// The particle systems that the data file describes: the chunks PSEM and PSYS.
#pragma once

#include "runtime/data/reader.h"
#include "runtime/particles/emitter.h"

namespace skl {

struct ParticleSystemElement;

struct ParticleEmitterAsset {
    EmitterSettings settings;  // its type is an ordinary one, which scripts can change
    ParticleType stored_type;  // to make that again after a restart
};

// The origin and the order are only reported.
struct ParticleSystemAsset {
    std::string name;
    int xorigin = 0, yorigin = 0;
    bool old_to_new = true;
    std::vector<const ParticleEmitterAsset*> emitters;
};

// In this order.
void Particle_LoadPSEM(Chunk chunk);
void Particle_LoadPSYS(Chunk chunk);

// In an empty table they take the first ids, by which they also name each other.
void Particle_CreateAssetTypes();

const ParticleSystemAsset* ParticleAsset_Get(int index);

// On that element if there is one, else as ParticleSystem_Create. The emitters come in reverse order, and
// those that burst have done so. Gives -1 for an asset that does not exist.
int ParticleSystem_CreateFromAsset(int asset, int layer_id, bool persistent,
                                   ParticleSystemElement* element = nullptr);

}  // namespace skl
