// Keeps each particle system on a layer of the current room, through changes of depth, layer and room.
#pragma once

namespace skl {

class IBuffer;
struct RoomLayer;

// Null, or -1, when there is no such system or a script has destroyed its layer.
const RoomLayer* ParticleSystem_FindLayer(int id);
int ParticleSystem_GetLayer(int id);

// Unless the target room is the current one and has the layer, the system goes to a dynamic one.
void ParticleSystem_SetLayer(int id, int layer_id);

// The system moves only when the pending changes are applied.
void ParticleSystem_SetDepth(int id, float depth);
void ParticleSystem_ApplyPendingDepths();

// Systems that are not persistent end with their room; those that a persistent room has placed begin anew
// when it is entered again. The others go to the layer of the same name.
void ParticleSystem_RoomEnd();
void ParticleSystem_RoomStart();

// Saved games have no particles. When one is loaded, the systems that the room had placed end, and those that
// scripts have made lie where they lay, if they still exist.
void ParticleSystem_SerialiseElements(IBuffer& out);
void ParticleSystem_DeserialiseElements(IBuffer& in);
void ParticleSystem_EndPlaced();
// Reading ends the systems whose ids the saved game lacks, but none that the loaded room has placed.
void ParticleSystem_SerialiseIds(IBuffer& out);
void ParticleSystem_EndUnsaved(IBuffer& in);

// These are for a system that exists. It is attached to a layer of the current room, or with null to a
// dynamic one at its depth; without a room it waits for the next to start.
void ParticleSystem_Attach(int id, RoomLayer* layer);
void ParticleSystem_Detach(int id);
void ParticleSystem_ApplyDepth(int id);

}  // namespace skl
