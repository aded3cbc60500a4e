// What the records of rooms in a saved game lack: the order and the ids of all that lies on the layers, and
// the kinds of element that those records leave out. Each list of fields serves both directions.
#include "runtime/core/calls/call.h"
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/storage/buffer/value_record.h"
#include "runtime/world/instances/instance_fields.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

void transfer(auto fields, CInstance& instance) {
    Instance_VisitPlayhead([&](const char*, auto& field) { fields(field); }, instance);
    fields(instance.i_depth);
}

void transfer(auto fields, LayerElement& element) {
    const auto placement = [&](ElementPlacement& p) {
        fields(p.xscale, p.yscale, p.blend, p.alpha, p.x, p.y, p.angle);
    };
    if (auto* sprite = element.As<SpriteElement>()) {
        fields(sprite->imageIndex, sprite->sequencePos, sprite->sequenceDir);
    } else if (auto* particles = element.As<ParticleSystemElement>()) {
        fields(particles->system_id, particles->asset);
        placement(*particles);
    } else if (auto* sequence = element.As<SequenceElement>()) {
        fields(sequence->sequence, sequence->speedScale, sequence->speedType, sequence->headPos,
               sequence->changeFlags);
        placement(*sequence);
    }
}

void transfer(auto fields, CRoom& room) {
    fields(room.clear_view_backgrounds, room.clear_display_buffer);
    for (const InstanceList* list : {&room.active, &room.inactive}) {
        for (CInstance* instance : *list) transfer(fields, *instance);
    }
}

// The room's own record has only the numbers of scripts.
void read_script(IBuffer& in, RoomLayer& layer, void (*set)(RoomLayer&, const RValue&)) {
    const RValue script = RValue_ReadFromBuffer(in);
    if (CScriptRef::From(script)) set(layer, script);
}

// Null for one that the room's own record has not brought. Those that are still to be placed have no id.
LayerElement* find_unplaced(const CRoom& room, const RoomLayer& layer, ElementKind kind, int instance_id) {
    if (kind == ElementKind::Instance) {
        InstanceElement* holder = Layer_FindInstanceElement(room, instance_id);
        return holder && holder->id < 0 ? holder : nullptr;
    }
    for (LayerElement& element : layer.elements) {
        if (element.kind == kind && element.id < 0) return &element;
    }
    return nullptr;
}

std::unique_ptr<LayerElement> new_element(ElementKind kind, int instance_id) {
    if (kind == ElementKind::ParticleSystem) return std::make_unique<ParticleSystemElement>();
    if (kind == ElementKind::Sequence) return std::make_unique<SequenceElement>();
    if (kind != ElementKind::Instance) throw ReadError("an element of a layer is missing");
    auto reserved = std::make_unique<InstanceElement>();
    reserved->instance_id = instance_id;
    return reserved;
}

LayerElement& place_last(CRoom& room, RoomLayer& layer, ElementKind kind, int id, int instance_id) {
    if (id < 0 || room.layers.element_by_id.contains(id)) throw ReadError("an element's id is not valid");
    LayerElement* element = find_unplaced(room, layer, kind, instance_id);
    if (!element) {
        std::unique_ptr<LayerElement> added = new_element(kind, instance_id);
        added->id = id;
        return Layer_InsertElement(room, layer, std::move(added), true);
    }
    element->id = id;
    element->layer->Unlink(*element);
    layer.Link(*element, true);
    if (CInstance* instance = element->BoundInstance()) instance->i_layer = layer.id;
    return *(room.layers.element_by_id[id] = element);
}

void write_elements(IBuffer& out, const RoomLayer& layer) {
    const SavedFieldWriter fields{out};
    fields(layer.elements.size());
    for (LayerElement& element : layer.elements) {
        const auto* holder = element.As<InstanceElement>();
        fields(static_cast<int>(element.kind), element.id, holder ? holder->instance_id : -1, element.name);
        transfer(fields, element);
    }
}

void read_elements(IBuffer& in, CRoom& room, RoomLayer& layer) {
    const SavedFieldReader fields{in};
    for (int count = in.ReadCount(); count > 0; --count) {
        int kind = 0, id = 0, instance_id = 0;
        std::string name;
        fields(kind, id, instance_id, name);
        LayerElement& element = place_last(room, layer, ElementKind{kind}, id, instance_id);
        element.name = std::move(name);
        transfer(fields, element);
        auto* particles = element.As<ParticleSystemElement>();
        if (particles && particles->asset != -1) particles->system_id = -1;  // it gets a new one
    }
}

// Instances that lay on no layer, such as those that were destroyed with theirs, have been given one.
void drop_unplaced(CRoom& room) {
    std::vector<CInstance*> homeless;
    for (const RoomLayer& layer : room.layers.list) {
        for (const LayerElement& element : layer.elements) {
            if (element.id >= 0) continue;
            if (!element.BoundInstance()) throw ReadError("an element has no place on its layer");
            homeless.push_back(element.BoundInstance());
        }
    }
    for (CInstance* instance : homeless) Layer_RemoveInstance(room, *instance);
}

}  // namespace

void CRoom::SerialiseDetails(IBuffer& out) {
    const SavedFieldWriter fields{out};
    transfer(fields, *this);
    fields(layers.list.size());
    for (const RoomLayer& layer : layers.list) {
        fields(layer.id, layer.effectRequested, layer.effectEnabled);
        RValue_WriteToBuffer(out, layer.beginScript);
        RValue_WriteToBuffer(out, layer.endScript);
        write_elements(out, layer);
    }
}

void CRoom::DeserialiseDetails(IBuffer& in) {
    const SavedFieldReader fields{in};
    transfer(fields, *this);
    layers.element_by_id.clear();
    layers.last_found = nullptr;
    for (RoomLayer& layer : layers.list) {
        for (LayerElement& element : layer.elements) element.id = -1;
    }
    for (int count = in.ReadCount(); count > 0; --count) {
        RoomLayer* layer = Layer_FindById(*this, in.ReadInt32());
        if (!layer) throw ReadError("a layer is missing");
        fields(layer->effectRequested, layer->effectEnabled);
        read_script(in, *layer, Layer_SetBeginScript);
        read_script(in, *layer, Layer_SetEndScript);
        read_elements(in, *this, *layer);
    }
    drop_unplaced(*this);
}

}  // namespace skl
