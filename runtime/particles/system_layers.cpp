#include "runtime/particles/system_layers.h"

#include <set>

#include "runtime/particles/state.h"
#include "runtime/storage/buffer/buffer.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// A loaded game may have given the id to another element.
ParticleSystemElement* find_element(int id) {
    const ParticleSystem* system = ParticleSystem_Get(id);
    if (!system || !g_World.room) return nullptr;
    LayerElement* element = Layer_FindElementById(*g_World.room, system->element_id);
    auto* particles = element ? element->As<ParticleSystemElement>() : nullptr;
    return particles && particles->system_id == id ? particles : nullptr;
}

// By the room, which makes it anew whenever it is entered or loaded.
bool is_placed(int id) {
    const ParticleSystemElement* element = find_element(id);
    return element && element->asset != -1;
}

RoomLayer& find_or_create_layer(CRoom& room, const std::string& name, float depth) {
    RoomLayer* layer = Layer_FindByName(room, name);
    return layer ? *layer : Layer_Create(room, to_int(depth), name);
}

// Calls visit(element) for those elements of the current room that the room has not placed.
template <typename Visit>
void for_each_made_by_scripts(Visit visit) {
    for (const RoomLayer& layer : g_World.room->layers.list) {
        for (const LayerElement& element : layer.elements) {
            const auto* particles = element.As<ParticleSystemElement>();
            if (particles && particles->asset == -1) visit(*particles);
        }
    }
}

}  // namespace

const RoomLayer* ParticleSystem_FindLayer(int id) {
    const ParticleSystemElement* element = find_element(id);
    return element ? element->layer : nullptr;
}

int ParticleSystem_GetLayer(int id) {
    const RoomLayer* layer = ParticleSystem_FindLayer(id);
    return layer ? layer->id : -1;
}

void ParticleSystem_SetLayer(int id, int layer_id) {
    ParticleSystem* system = ParticleSystem_Get(id);
    if (!system) return;
    ParticleSystem_Detach(id);
    const CRoom* room = Layer_GetTargetRoom();
    RoomLayer* layer = room && Room_IsRunning(*room) ? Layer_FindById(*room, layer_id) : nullptr;
    if (layer) system->settings.depth = static_cast<float>(layer->depth);
    ParticleSystem_Attach(id, layer);
}

void ParticleSystem_SetDepth(int id, float depth) {
    ParticleSystem* system = ParticleSystem_Get(id);
    if (!system) return;
    system->settings.depth = depth;
    std::vector<int>& pending = g_Particles.pending_depths;
    if (std::ranges::find(pending, id) == pending.end()) pending.push_back(id);
}

void ParticleSystem_ApplyPendingDepths() {
    for (const int id : g_Particles.pending_depths) ParticleSystem_ApplyDepth(id);
    g_Particles.pending_depths.clear();
}

void ParticleSystem_RoomEnd() {
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) {
        ParticleSystem* system = ParticleSystem_Get(id);
        if (!system) continue;
        const RoomLayer* layer = ParticleSystem_FindLayer(id);
        system->layer_name = layer && !layer->dynamic ? layer->name : "";
        if (system->persistent) {
            ParticleSystem_Detach(id);
            continue;
        }
        // In a persistent room a placed element waits for the return, and then gets another system.
        ParticleSystemElement* element = find_element(id);
        if (element && element->asset != -1 && g_World.room->persistent) element->system_id = -1;
        ParticleSystem_Destroy(id);
    }
}

void ParticleSystem_RoomStart() {
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) {
        ParticleSystem* system = ParticleSystem_Get(id);
        if (!system || find_element(id)) continue;
        const std::string name = std::exchange(system->layer_name, {});
        const float depth = system->settings.depth;
        ParticleSystem_Attach(id, name.empty() ? nullptr : &find_or_create_layer(*g_World.room, name, depth));
    }
}

void ParticleSystem_EndPlaced() {
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) {
        if (is_placed(id)) ParticleSystem_Destroy(id);
    }
}

void ParticleSystem_SerialiseIds(IBuffer& out) {
    std::vector<int> lasting;
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) {
        if (ParticleSystem_Exists(id) && !is_placed(id)) lasting.push_back(id);
    }
    out.WriteInt32(static_cast<int>(lasting.size()));
    for (const int id : lasting) out.WriteInt32(id);
}

void ParticleSystem_EndUnsaved(IBuffer& in) {
    std::set<int> saved;
    for (int count = in.ReadCount(); count > 0; --count) saved.insert(in.ReadInt32());
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) {
        if (!saved.contains(id) && !is_placed(id)) ParticleSystem_Destroy(id);
    }
}

void ParticleSystem_SerialiseElements(IBuffer& out) {
    for_each_made_by_scripts([&](const ParticleSystemElement& element) {
        const ParticleSystem* system = ParticleSystem_Get(element.system_id);
        out.WriteInt32(system ? system->serial : -1);
        out.WriteFlag(std::ranges::count(g_Particles.pending_depths, element.system_id) > 0);
    });
}

void ParticleSystem_DeserialiseElements(IBuffer& in) {
    std::vector<int> without_system;
    for_each_made_by_scripts([&](const ParticleSystemElement& element) {
        ParticleSystem* system = ParticleSystem_Get(element.system_id);
        const bool same = in.ReadInt32() == (system ? system->serial : -1);
        const bool moving = in.ReadFlag();
        if (!same) without_system.push_back(element.id);
        if (!same || !system) return;
        system->element_id = element.id;
        if (moving) ParticleSystem_SetDepth(element.system_id, system->settings.depth);
    });
    for (const int id : without_system) Layer_DestroyElementById(*g_World.room, id, true, false);
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) {
        const ParticleSystem* system = ParticleSystem_Get(id);
        if (system && system->persistent && !find_element(id)) ParticleSystem_Attach(id, nullptr);
    }
}

void ParticleSystem_Attach(int id, RoomLayer* layer) {
    if (!g_World.room) return;
    ParticleSystem& system = *ParticleSystem_Get(id);
    if (!layer) layer = &Layer_FindOrCreateDynamic(*g_World.room, to_int(system.settings.depth));
    auto element = std::make_unique<ParticleSystemElement>();
    element->system_id = id;
    system.element_id = Layer_AddElement(*g_World.room, *layer, std::move(element), true);
}

void ParticleSystem_Detach(int id) {
    if (const ParticleSystemElement* element = find_element(id))
        Layer_DestroyElementById(*g_World.room, element->id, true, false);
    ParticleSystem_Get(id)->element_id = -1;
}

void ParticleSystem_ApplyDepth(int id) {
    ParticleSystem_Detach(id);
    ParticleSystem_Attach(id, nullptr);
}

}  // namespace skl
