// The layers of a room: their order, their ids, and making and deleting them.
#include "runtime/world/layers/room_layers.h"

#include <algorithm>

#include "runtime/core/collector/gc.h"
#include "runtime/graphics/view.h"
#include "runtime/world/instances/attached_scripts.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

LayerState g_state;
const RootProvider g_roots([](Tracer& tracer) { tracer.mark(g_state.script_instance); });

int issue_layer_id(const RoomLayers& layers) {
    int& last = g_state.last_layer_id;
    do {
        last = last == INT32_MAX ? 0 : last + 1;
    } while (layers.by_id.contains(last));
    return last;
}

enum class AmongEquals { First, Last };

void link(RoomLayers& layers, RoomLayer& layer, AmongEquals place) {
    auto& index = layers.first_at_depth;
    const auto found =
        place == AmongEquals::First ? index.lower_bound(layer.depth) : index.upper_bound(layer.depth);
    layers.list.insert_before(found == index.end() ? nullptr : found->second, layer);
    if (!layer.prev || layer.prev->depth != layer.depth) index.insert_or_assign(found, layer.depth, &layer);
}

void unlink(RoomLayers& layers, RoomLayer& layer) {
    const bool first_at_its_depth = !layer.prev || layer.prev->depth != layer.depth;
    if (first_at_its_depth && layer.next && layer.next->depth == layer.depth) {
        layers.first_at_depth[layer.depth] = layer.next;
    } else if (first_at_its_depth) {
        layers.first_at_depth.erase(layer.depth);
    }
    layers.list.unlink(layer);
}

void release(RoomLayers& layers, RoomLayer& layer) {
    unlink(layers, layer);
    layers.by_id.erase(int{layer.id});
}

RoomLayer* find_dynamic(const RoomLayers& layers, int depth, AmongEquals which) {
    const auto first = layers.first_at_depth.find(depth);
    if (first == layers.first_at_depth.end()) return nullptr;
    RoomLayer* found = nullptr;
    for (RoomLayer* layer = first->second; layer && layer->depth == depth; layer = layer->next) {
        if (!layer->dynamic || layer->deleting) continue;
        found = layer;
        if (which == AmongEquals::First) break;
    }
    return found;
}

// Each of the three sections of `source` goes to the front of the same section of `target`.
void merge_into(RoomLayer& target, RoomLayer& source) {
    while (LayerElement* element = source.elements.tail()) {
        source.Unlink(*element);
        if (Element_IsInInactiveList(*element)) {
            LayerElement* section = nullptr;
            for (auto* at = target.elements.tail(); at && Element_IsInInactiveList(*at); at = at->prev)
                section = at;
            target.elements.insert_before(section, *element);
            element->layer = &target;
        } else {
            target.Link(*element);
        }
        if (CInstance* instance = element->BoundInstance()) instance->i_layer = target.id;
    }
}

void make_script_instance(const RoomLayer& layer) {
    if (layer.HasBeginScript() || layer.HasEndScript()) Layer_ScriptInstance();
}

std::vector<int> element_ids(const RoomLayer& layer, bool instances) {
    std::vector<int> ids;
    for (const LayerElement& element : layer.elements) {
        if ((element.kind == ElementKind::Instance) == instances) ids.push_back(element.id);
    }
    return ids;
}

// Frees those that are still on the layer when their turn comes. Their events may do anything to it.
void free_elements(CRoom& room, int layer_id, const std::vector<int>& ids) {
    for (const int id : ids) {
        LayerElement* element = Layer_FindElementById(room, id);
        if (element && element->layer->id == layer_id) Layer_FreeElement(room, *element, true);
    }
}

void set_script(RoomLayer& layer, RValue RoomLayer::*slot, const RValue& script, const char* function) {
    if (!Script_CheckReference(script, function)) return;
    layer.*slot = script;
    make_script_instance(layer);
}

}  // namespace

LayerState& Layer_State() { return g_state; }

CRoom* Layer_GetTargetRoom() {
    CRoom* target = Room_Get(g_state.target_room);
    return target ? target : g_World.room;
}

bool Room_IsRunning(const CRoom& room) { return &room == g_World.room; }

CInstance& Layer_ScriptInstance() {
    if (!g_state.script_instance) g_state.script_instance = Script_NewSelf();
    return *g_state.script_instance;
}

void Layer_SetBeginScript(RoomLayer& layer, const RValue& script) {
    set_script(layer, &RoomLayer::beginScript, script, "layer_script_begin");
}

void Layer_SetEndScript(RoomLayer& layer, const RValue& script) {
    set_script(layer, &RoomLayer::endScript, script, "layer_script_end");
}

void Layer_ForceDrawDepth(bool force, float depth) {
    g_state.depth_forced = force;
    g_state.forced_depth = std::clamp(depth, -kMaxDrawDepth, kMaxDrawDepth);
}

RoomLayer* Layer_FindById(const CRoom& room, int id) {
    const auto found = room.layers.by_id.find(id);
    return found == room.layers.by_id.end() ? nullptr : found->second.get();
}

RoomLayer* Layer_FindByName(const CRoom& room, std::string_view name) {
    for (RoomLayer& layer : room.layers.list) {
        if (!layer.name.empty() && equals_ignoring_case(layer.name, name)) return &layer;
    }
    return nullptr;
}

RoomLayer& Layer_Insert(CRoom& room, const LayerSettings& settings) {
    auto owned = std::make_unique<RoomLayer>();
    RoomLayer& layer = *owned;
    static_cast<LayerSettings&>(layer) = settings;
    if (layer.id < 0 || room.layers.by_id.contains(layer.id)) layer.id = issue_layer_id(room.layers);
    Layer_SetHighestRoomDataId(layer.id);
    room.layers.by_id.emplace(layer.id, std::move(owned));
    link(room.layers, layer, AmongEquals::Last);
    make_script_instance(layer);
    return layer;
}

void Layer_SetHighestRoomDataId(int id) { g_state.last_layer_id = std::max(g_state.last_layer_id, id); }

RoomLayer& Layer_Create(CRoom& room, int depth, std::optional<std::string_view> name) {
    LayerSettings settings;
    settings.depth = depth;
    RoomLayer& layer = Layer_Insert(room, settings);
    layer.name = name ? std::string(*name) : format("_layer_%x", layer.id);
    return layer;
}

RoomLayer& Layer_CreateDynamic(CRoom& room, int depth) {
    RoomLayer& layer = Layer_Create(room, depth, "");
    layer.dynamic = true;
    return layer;
}

RoomLayer& Layer_FindOrCreateDynamic(CRoom& room, int depth) {
    RoomLayer* layer = find_dynamic(room.layers, depth, AmongEquals::First);
    return layer ? *layer : Layer_CreateDynamic(room, depth);
}

void Layer_Delete(CRoom& room, int layer_id) {
    RoomLayer* layer = Layer_FindById(room, layer_id);
    if (!layer || layer->deleting) return;
    InstanceVector spared;
    {
        // While this is set, the Destroy events cannot free the layer.
        const ScopedValue deleting(layer->deleting, true);
        Layer_DestroyInstances(room, *layer);
        free_elements(room, layer_id, element_ids(*layer, false));
        // What the Clean Up functions of the sequences have made goes without one.
        while (LayerElement* element = layer->elements.head()) {
            CInstance* instance = element->BoundInstance();
            if (instance) spared.push_back(instance);
            Layer_DeactivateElement(room, *element, false);
            Layer_FreeElement(room, *element, false);
        }
    }
    release(room.layers, *layer);
    for (CInstance* instance : spared) Layer_AddInstance(room, *instance);
}

void Layer_DeleteIfUnused(CRoom& room, const RoomLayer& layer) {
    if (layer.dynamic && layer.elements.empty()) Layer_Delete(room, layer.id);
}

void Layer_DestroyInstances(CRoom& room, RoomLayer& layer) {
    // What the Destroy events put there goes too, unless that has no end.
    constexpr int kMostRounds = 10;
    const int id = layer.id;
    const RoomLayer* left = &layer;
    for (int round = 0; round < kMostRounds && left; ++round) {
        const std::vector<int> instances = element_ids(*left, true);
        if (instances.empty()) return;
        free_elements(room, id, instances);
        left = Layer_FindById(room, id);
    }
}

void Layer_SetDepth(CRoom& room, RoomLayer& layer, int depth, bool merge) {
    if (depth == layer.depth) return;
    const bool rises = depth < layer.depth;
    if (merge && layer.dynamic && !layer.deleting) {
        // The one that it meets first on its way.
        if (RoomLayer* target =
                find_dynamic(room.layers, depth, rises ? AmongEquals::Last : AmongEquals::First)) {
            merge_into(*target, layer);
            release(room.layers, layer);
            return;
        }
    }
    unlink(room.layers, layer);
    layer.depth = depth;
    link(room.layers, layer, rises ? AmongEquals::First : AmongEquals::Last);
}

void Layer_FreeAll(CRoom& room) {
    while (RoomLayer* layer = room.layers.list.head()) {
        if (LayerElement* element = layer->elements.head()) {
            Layer_DeactivateElement(room, *element, false);
            Layer_FreeElement(room, *element, false);
        } else {
            release(room.layers, *layer);
        }
    }
}

}  // namespace skl
