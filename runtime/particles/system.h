// Particle systems: lists of emitters, each shown by an element on a layer of the current room. Every
// operation passes over an id that names no system.
#pragma once

#include "runtime/particles/emitter.h"

namespace skl {

struct ParticleSystemElement;

// What clearing a system puts back.
struct ParticleSystemSettings {
    bool old_to_new = true;  // the order of drawing within an emitter
    float depth = 0;
    float x = 0, y = 0;
    bool automatic_update = true;
    bool automatic_draw = true;
};

struct ParticleSystem {
    ParticleSystemSettings settings;
    std::vector<ParticleEmitter> emitters;
    bool persistent = false;
    int element_id = -1;
    int serial = 0;          // ids are used again, but these are not
    std::string layer_name;  // between two rooms: of the layer that it lay on, unless that was dynamic
};

// Layer -1 stands for a dynamic one at depth 0. Gives -1 when the target room lacks the layer, and in data
// without layers.
int ParticleSystem_Create(int layer_id, bool persistent);
// For an element that lies on a layer already.
int ParticleSystem_CreateWithElement(ParticleSystemElement& element, bool persistent);
void ParticleSystem_Destroy(int id);
void ParticleSystem_DestroyAll();
ParticleSystem* ParticleSystem_Get(int id);
inline bool ParticleSystem_Exists(int id) { return ParticleSystem_Get(id) != nullptr; }
SlotUsage ParticleSystem_CountExisting();

// No emitters, the default settings, and a layer at depth 0.
void ParticleSystem_Reset(int id);

void ParticleSystem_SetDrawOrder(int id, bool old_to_new);
void ParticleSystem_SetPosition(int id, float x, float y);
void ParticleSystem_SetAutomaticUpdate(int id, bool on);
void ParticleSystem_SetAutomaticDraw(int id, bool on);
bool ParticleSystem_DrawsAutomatically(int id);

void ParticleSystem_ClearParticles(int id);
int ParticleSystem_CountParticles(int id);

// One step, of one system or of all that update automatically.
void ParticleSystem_Update(int id);
void ParticleSystem_UpdateAll();

// Tinted, and under the current world matrix.
void ParticleSystem_Draw(int id, uint32_t colour, float alpha);

}  // namespace skl
