#include "runtime/world/layers/layer_instances.h"

#include <algorithm>
#include <unordered_set>

#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// Up to this far, an instance that has a dynamic layer to itself takes the layer along.
constexpr float kLayerFollowsWithin = 20;

// Null unless the instance lies on the layer that it records.
InstanceElement* element_of(const CRoom& room, const CInstance& instance) {
    if (!instance.HasFlag(InstanceFlag::kOnLayer)) return nullptr;
    InstanceElement* element = Layer_FindInstanceElement(room, instance.i_id);
    if (!element || element->instance != &instance) return nullptr;
    if (element->layer->id == instance.i_layer) return element;
    g_DebugConsole.Output("Layer system integrity compromised, instance %d not on layer %d\n", instance.i_id,
                          instance.i_layer);
    return nullptr;
}

InstanceElement& add_element(CRoom& room, RoomLayer& layer, int instance_id, bool at_tail) {
    auto element = std::make_unique<InstanceElement>();
    element->id = Layer_IssueElementId(room);
    element->instance_id = instance_id;
    return *Layer_InsertElement(room, layer, std::move(element), at_tail).As<InstanceElement>();
}

void free_element(CRoom& room, InstanceElement& element) {
    const RoomLayer& layer = *element.layer;
    Layer_FreeElement(room, element, false);
    Layer_DeleteIfUnused(room, layer);
}

// As if the instance were removed and added again, but without allocating: games do this every frame.
void move_to_depth(CRoom& room, InstanceElement& element, int depth) {
    RoomLayer& from = *element.layer;
    from.Unlink(element);
    Layer_DeleteIfUnused(room, from);

    auto entry = room.layers.element_by_id.extract(element.id);
    entry.key() = element.id = Layer_IssueElementId(room);
    room.layers.element_by_id.insert(std::move(entry));

    CInstance& instance = *element.instance;
    Layer_FindOrCreateDynamic(room, depth).Link(element, instance.HasFlag(InstanceFlag::kInInactiveList));
    instance.i_layer = element.layer->id;
    instance.i_depth = static_cast<float>(depth);
}

void relink(RoomLayer& layer, LayerElement& element, bool at_tail) {
    layer.Unlink(element);
    layer.Link(element, at_tail);
}

}  // namespace

void Layer_AddInstance(CRoom& room, CInstance& instance) {
    if (!Data_LayerMode() || instance.HasFlag(InstanceFlag::kOnLayer)) return;
    RoomLayer* layer = instance.i_layer == -1 ? nullptr : Layer_FindById(room, instance.i_layer);
    if (!layer) layer = &Layer_FindOrCreateDynamic(room, to_int(instance.i_depth));
    Layer_AddInstanceToLayer(room, *layer, instance);
}

void Layer_AddInstanceToLayer(CRoom& room, RoomLayer& layer, CInstance& instance) {
    if (instance.HasFlag(InstanceFlag::kOnLayer)) return;
    InstanceElement* reserved = Layer_FindInstanceElement(room, instance.i_id);
    if (reserved && reserved->instance) {
        g_DebugConsole.Output("Attempting to add instance %d multiple times to a layer\n", instance.i_id);
        return;
    }
    instance.i_depth = static_cast<float>(layer.depth);
    if (!reserved) {
        add_element(room, layer, instance.i_id, instance.HasFlag(InstanceFlag::kInInactiveList))
            .Bind(instance);
        return;
    }
    Layer_MoveElement(*reserved, layer);
    reserved->Bind(instance);
    if (instance.HasFlag(InstanceFlag::kInInactiveList)) relink(layer, *reserved, true);
}

void Layer_RemoveInstance(CRoom& room, CInstance& instance) {
    if (InstanceElement* element = element_of(room, instance)) {
        free_element(room, *element);
    } else if (instance.HasFlag(InstanceFlag::kOnLayer) && !Layer_FindById(room, instance.i_layer)) {
        instance.ClearFlag(InstanceFlag::kOnLayer);
        instance.i_layer = -1;
    }
}

void Layer_MoveInstance(CRoom& room, RoomLayer& layer, CInstance& instance) {
    if (instance.HasFlag(InstanceFlag::kOnLayer) && instance.i_layer == layer.id) return;
    Layer_RemoveInstance(room, instance);
    Layer_AddInstanceToLayer(room, layer, instance);
}

void Layer_MoveInstanceToFront(CRoom& room, RoomLayer& layer, CInstance& instance) {
    Layer_MoveInstance(room, layer, instance);
    InstanceElement* element = element_of(room, instance);
    if (!element || element->layer != &layer) return;
    relink(layer, *element, instance.HasFlag(InstanceFlag::kInInactiveList));
    instance.i_depth = static_cast<float>(layer.depth);
}

void Layer_ReserveInstance(CRoom& room, RoomLayer& layer, int instance_id) {
    InstanceElement* previous = Layer_FindInstanceElement(room, instance_id);
    add_element(room, layer, instance_id, false);
    if (previous) free_element(room, *previous);
}

void Layer_UpdateInstanceDepth(CRoom& room, CInstance& instance) {
    InstanceElement* element = element_of(room, instance);
    const int depth = to_int(instance.i_depth);
    if (!element || element->layer->depth == depth) return;
    RoomLayer& layer = *element->layer;
    const bool alone = layer.dynamic && layer.elements.size() == 1;
    if (alone && std::fabs(instance.i_depth - static_cast<float>(layer.depth)) < kLayerFollowsWithin) {
        Layer_SetDepth(room, layer, depth, true);
    } else {
        move_to_depth(room, *element, depth);
    }
}

void Layer_RelinkInstances(const CRoom& room, const InstanceVector& instances) {
    std::unordered_map<RoomLayer*, std::unordered_set<const LayerElement*>> moving;
    for (const CInstance* instance : instances) {
        if (const InstanceElement* element = element_of(room, *instance))
            moving[element->layer].insert(element);
    }
    for (const auto& [layer, elements] : moving) {
        std::vector<LayerElement*> deactivated, active;
        for (LayerElement& element : layer->elements) {
            if (!elements.contains(&element)) continue;
            const bool asleep = element.BoundInstance()->HasFlag(InstanceFlag::kDeactivated);
            (asleep ? deactivated : active).push_back(&element);
        }
        std::ranges::reverse(active);  // each goes in front of the one before
        for (LayerElement* element : deactivated) relink(*layer, *element, true);
        for (LayerElement* element : active) relink(*layer, *element, false);
    }
}

InstanceElement* Layer_FindInstanceElement(const CRoom& room, int instance_id) {
    const auto found = room.layers.element_by_instance.find(instance_id);
    return found == room.layers.element_by_instance.end() ? nullptr : found->second;
}

int Layer_GetLayerIdOfInstance(const CRoom& room, int instance_id) {
    const InstanceElement* element = Layer_FindInstanceElement(room, instance_id);
    return element ? element->layer->id : -1;
}

void Layer_ChangeDepth(CRoom& room, RoomLayer& layer, int depth) {
    if (depth == layer.depth) return;
    Layer_SetDepth(room, layer, depth, false);
    for (const LayerElement& element : layer.elements) {
        if (CInstance* instance = element.BoundInstance()) instance->SetDepth(static_cast<float>(depth));
    }
}

bool Layer_HasObject(const RoomLayer& layer, int object_index) {
    for (const LayerElement& element : layer.elements) {
        const CInstance* instance = element.BoundInstance();
        if (instance && instance->IsA(object_index)) return true;
    }
    return false;
}

void Layer_SetInstancesActive(RoomLayer& layer, bool active) {
    for (const LayerElement& element : layer.elements) {
        CInstance* instance = element.BoundInstance();
        if (!instance || instance->HasFlag(InstanceFlag::kDeactivated) != active) continue;
        instance->SetDeactivated(!active);
        g_World.activation_changes.add(*instance);
    }
}

}  // namespace skl
