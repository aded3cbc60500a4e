#include "runtime/particles/system.h"

#include "runtime/data/game_data.h"
#include "runtime/particles/state.h"
#include "runtime/particles/system_layers.h"
#include "runtime/world/layers/room_layers.h"

namespace skl {
namespace {

int add_system(bool persistent) {
    auto system = std::make_unique<ParticleSystem>();
    system->persistent = persistent;
    system->serial = g_Particles.next_serial++;
    return put_in_free_slot(g_Particles.systems, std::move(system));
}

}  // namespace

int ParticleSystem_Create(int layer_id, bool persistent) {
    const CRoom* room = Layer_GetTargetRoom();
    RoomLayer* layer = room ? Layer_FindById(*room, layer_id) : nullptr;
    if (!Data_LayerMode() || (layer_id != -1 && !layer)) return -1;

    const int id = add_system(persistent);
    ParticleSystem_Attach(id, layer && Room_IsRunning(*room) ? layer : nullptr);
    if (layer) ParticleSystem_Get(id)->settings.depth = static_cast<float>(layer->depth);
    return id;
}

int ParticleSystem_CreateWithElement(ParticleSystemElement& element, bool persistent) {
    element.system_id = add_system(persistent);
    ParticleSystem_Get(element.system_id)->element_id = element.id;
    return element.system_id;
}

void ParticleSystem_Destroy(int id) {
    if (!ParticleSystem_Exists(id)) return;
    ParticleSystem_Detach(id);
    g_Particles.systems[id].reset();

    // The next system takes the id, and must not be taken for this one.
    std::erase(g_Particles.pending_depths, id);
    for (int* effects : {&g_Particles.effects_below, &g_Particles.effects_above}) {
        if (*effects == id) *effects = -1;
    }
}

void ParticleSystem_DestroyAll() {
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) ParticleSystem_Destroy(id);
    g_Particles.systems.clear();
}

ParticleSystem* ParticleSystem_Get(int id) { return slot_at(g_Particles.systems, id); }
SlotUsage ParticleSystem_CountExisting() { return usage_of(g_Particles.systems); }

void ParticleSystem_Reset(int id) {
    ParticleSystem* system = ParticleSystem_Get(id);
    if (!system) return;
    system->emitters.clear();
    system->settings = {};
    const RoomLayer* layer = ParticleSystem_FindLayer(id);
    if (!layer || layer->depth != 0) ParticleSystem_ApplyDepth(id);
}

void ParticleSystem_SetDrawOrder(int id, bool old_to_new) {
    if (ParticleSystem* system = ParticleSystem_Get(id)) system->settings.old_to_new = old_to_new;
}

void ParticleSystem_SetPosition(int id, float x, float y) {
    if (ParticleSystem* system = ParticleSystem_Get(id)) {
        system->settings.x = x;
        system->settings.y = y;
    }
}

void ParticleSystem_SetAutomaticUpdate(int id, bool on) {
    if (ParticleSystem* system = ParticleSystem_Get(id)) system->settings.automatic_update = on;
}

void ParticleSystem_SetAutomaticDraw(int id, bool on) {
    if (ParticleSystem* system = ParticleSystem_Get(id)) system->settings.automatic_draw = on;
}

bool ParticleSystem_DrawsAutomatically(int id) {
    const ParticleSystem* system = ParticleSystem_Get(id);
    return system && system->settings.automatic_draw;
}

void ParticleSystem_ClearParticles(int id) {
    if (ParticleSystem* system = ParticleSystem_Get(id)) {
        for (ParticleEmitter& emitter : system->emitters) emitter.particles = std::vector<Particle>();
    }
}

int ParticleSystem_CountParticles(int id) {
    size_t count = 0;
    if (const ParticleSystem* system = ParticleSystem_Get(id)) {
        for (const ParticleEmitter& emitter : system->emitters) count += emitter.particles.size();
    }
    return static_cast<int>(count);
}

}  // namespace skl
