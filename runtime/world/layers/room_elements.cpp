// The life of layer elements: entering a layer, being activated when the room runs, and being freed.
#include "runtime/data/game_data.h"
#include "runtime/graphics/effects/effect.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

template <typename Map>
void erase_if_it_names(Map& map, int key, const LayerElement& element) {
    const auto found = map.find(key);
    if (found != map.end() && found->second == &element) map.erase(found);
}

// The element of the layer it records that the instance is bound to.
LayerElement* find_binding(const CRoom& room, const CInstance& instance) {
    const RoomLayer* layer = Layer_FindById(room, instance.i_layer);
    if (!layer || !instance.HasFlag(InstanceFlag::kOnLayer)) return nullptr;
    for (LayerElement& element : layer->elements) {
        if (element.BoundInstance() == &instance) return &element;
    }
    return nullptr;
}

void activate_instance(CRoom& room, InstanceElement& element) {
    CInstance* instance = Instance_FindById(element.instance_id);
    if (!instance) return;
    if (LayerElement* previous = find_binding(room, *instance)) Layer_FreeElement(room, *previous, false);
    room.layers.element_by_instance[element.instance_id] = &element;
    element.Bind(*instance);
}

void activate_sequence(CRoom& room, SequenceElement& element) {
    g_WorldHooks.sequences.create_instance(element);
    room.AddSequenceElement(element.id);
    element.activated = true;
    g_WorldHooks.sequences.perform_create_event(element.instance_id);  // may free the element
}

// The action may run scripts.
template <typename Action>
void for_each_element(CRoom& room, Action action) {
    LayerList::Walk layers(room.layers.list);
    while (RoomLayer* layer = layers.next()) {
        ElementList::Walk elements(layer->elements);
        while (LayerElement* element = elements.next()) action(room, *element);
    }
}

}  // namespace

void InstanceElement::Bind(CInstance& to) {
    instance = &to;
    activated = true;
    to.SetFlag(InstanceFlag::kOnLayer);
    to.i_layer = layer->id;
}

LayerElement* Layer_FindElementById(CRoom& room, int element_id) {
    RoomLayers& layers = room.layers;
    if (layers.last_found && layers.last_found->id == element_id) return layers.last_found;
    const auto found = layers.element_by_id.find(element_id);
    return found == layers.element_by_id.end() ? nullptr : layers.last_found = found->second;
}

// Every change of depth takes an id, so a long session can use them all up and start again.
int Layer_IssueElementId(const CRoom& room) {
    int& next = Layer_State().next_element_id;
    while (true) {
        const int id = std::exchange(next, next == INT32_MAX ? 0 : next + 1);
        if (!room.layers.element_by_id.contains(id)) return id;
    }
}

LayerElement& Layer_InsertElement(CRoom& room, RoomLayer& layer, std::unique_ptr<LayerElement> element,
                                  bool at_tail) {
    LayerElement& inserted = *element.release();
    layer.Link(inserted, at_tail);
    room.layers.element_by_id[inserted.id] = &inserted;
    if (auto* holder = inserted.As<InstanceElement>())
        room.layers.element_by_instance[holder->instance_id] = holder;
    return inserted;
}

int Layer_AddElement(CRoom& room, RoomLayer& layer, std::unique_ptr<LayerElement> element, bool activate) {
    const int id = element->id = Layer_IssueElementId(room);
    LayerElement& inserted = Layer_InsertElement(room, layer, std::move(element));
    if (activate) Layer_ActivateElement(room, inserted);
    return id;
}

int Layer_AddElementAtDepth(CRoom& room, int depth, std::unique_ptr<LayerElement> element, bool activate,
                            bool dynamic_only) {
    if (dynamic_only) {
        return Layer_AddElement(room, Layer_FindOrCreateDynamic(room, depth), std::move(element), activate);
    }
    const auto found = room.layers.first_at_depth.find(depth);
    if (found == room.layers.first_at_depth.end()) return -1;
    return Layer_AddElement(room, *found->second, std::move(element), activate);
}

void Layer_MoveElement(LayerElement& element, RoomLayer& target) {
    if (element.layer == &target) return;
    element.layer->Unlink(element);
    target.Link(element, Element_IsInInactiveList(element));
    if (CInstance* instance = element.BoundInstance()) instance->i_layer = target.id;
}

void Layer_ActivateElement(CRoom& room, LayerElement& element) {
    if (element.activated) return;
    if (auto* holder = element.As<InstanceElement>()) return activate_instance(room, *holder);
    if (auto* sequence = element.As<SequenceElement>()) return activate_sequence(room, *sequence);
    auto* particles = element.As<ParticleSystemElement>();
    if (particles && particles->asset != -1 && particles->system_id == -1) {
        g_WorldHooks.particles.create_for_element(*particles);
    }
    element.activated = true;
}

void Layer_DeactivateElement(CRoom& room, LayerElement& element, bool events) {
    if (!std::exchange(element.activated, false)) return;
    if (auto* holder = element.As<InstanceElement>()) {
        holder->instance->ClearFlag(InstanceFlag::kOnLayer);
        holder->instance->i_layer = -1;
        holder->instance = nullptr;
    } else if (const auto* sequence = element.As<SequenceElement>()) {
        room.RemoveSequenceElement(element.id);
        g_WorldHooks.sequences.free_instance(sequence->instance_id, events);
    }
}

void Layer_FreeElement(CRoom& room, LayerElement& element, bool destroy_instance) {
    // Scripts may run below, so the element leaves the room first.
    const std::unique_ptr<LayerElement> owned(&element);
    RoomLayers& layers = room.layers;
    element.layer->Unlink(element);
    erase_if_it_names(layers.element_by_id, element.id, element);
    if (layers.last_found == &element) layers.last_found = nullptr;
    if (const auto* holder = element.As<InstanceElement>()) {
        erase_if_it_names(layers.element_by_instance, holder->instance_id, element);
    }
    CInstance* instance = element.BoundInstance();
    Layer_DeactivateElement(room, element);
    if (!instance || !destroy_instance) return;
    instance->Activate();  // while it sleeps nothing can destroy it
    Instance_DestroyTargets(instance->i_id);
}

void Layer_DestroyElementById(CRoom& room, int element_id, bool drop_empty_layer, bool destroy_instance) {
    LayerElement* element = Layer_FindElementById(room, element_id);
    if (!element) return;
    const int layer_id = element->layer->id;
    Layer_FreeElement(room, *element, destroy_instance);
    const RoomLayer* layer = Layer_FindById(room, layer_id);
    if (layer && drop_empty_layer) Layer_DeleteIfUnused(room, *layer);
}

// Reading the data reversed each layer's elements, and inserting the copies turns them round again.
void Layer_CopyFromRoom(CRoom& room, const CRoom& source) {
    Layer_FreeAll(room);
    room.ClearEffectLayers();
    for (const RoomLayer& original : source.layers.list) {
        RoomLayer& layer = Layer_Insert(room, original);
        if (Effects_IsEffectInstance(layer.effect)) room.AddEffectLayer(layer.id);
        for (const LayerElement& element : original.elements) {
            LayerElement& copy = Layer_InsertElement(room, layer, element.Clone());
            if (auto* tilemap = copy.As<TilemapElement>()) tilemap->mask = TileData::kDefaultMask;
            if (auto* sprite = copy.As<SpriteElement>()) sprite->sequencePos = sprite->imageIndex;
        }
    }
}

void Layer_ActivateElements(CRoom& room) { for_each_element(room, Layer_ActivateElement); }

void Layer_RoomStart(CRoom& room) {
    if (!Data_LayerMode()) return;
    Layer_ActivateElements(room);
    for (const InstanceList* list : {&room.active, &room.inactive}) {
        for (CInstance* instance : *list) Layer_AddInstance(room, *instance);
    }
    Layer_RelinkInstances(room, room.inactive.snapshot());
}

void Layer_RoomEnd(CRoom& room) {
    for_each_element(room,
                     [](CRoom& in, LayerElement& element) { Layer_DeactivateElement(in, element, false); });
    Layer_State().script_instance = nullptr;
}

}  // namespace skl
