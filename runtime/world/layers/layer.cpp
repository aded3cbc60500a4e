#include "runtime/world/layers/layer.h"

#include "runtime/base/text.h"
#include "runtime/core/collector/gc.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

bool names_a_script(const RValue& script) {
    return script.is_object() || (script.is_number() && script.number() > -1);
}

// Or one that is yet to come: its element keeps its place among them.
bool is_active_instance(const LayerElement& element) {
    return element.kind == ElementKind::Instance && !Element_IsInInactiveList(element);
}

}  // namespace

bool Element_IsInInactiveList(const LayerElement& element) {
    const CInstance* instance = element.BoundInstance();
    return instance && instance->HasFlag(InstanceFlag::kInInactiveList);
}

RoomLayer::~RoomLayer() {
    while (LayerElement* element = elements.head()) {
        elements.unlink(*element);
        delete element;
    }
}

bool RoomLayer::HasBeginScript() const { return names_a_script(beginScript); }
bool RoomLayer::HasEndScript() const { return names_a_script(endScript); }

void RoomLayer::Link(LayerElement& element, bool at_tail) {
    LayerElement* position = at_tail ? nullptr : elements.head();
    if (element.kind != ElementKind::Instance) {
        while (position && is_active_instance(*position)) position = position->next;
        ++other_elements;
    }
    elements.insert_before(position, element);
    element.layer = this;
}

void RoomLayer::Unlink(LayerElement& element) {
    if (element.kind != ElementKind::Instance) --other_elements;
    elements.unlink(element);
    element.layer = nullptr;
}

LayerElement* RoomLayer::FindElement(std::string_view element_name) const {
    for (LayerElement& element : elements) {
        if (!element.name.empty() && equals_ignoring_case(element.name, element_name)) return &element;
    }
    return nullptr;
}

void RoomLayers::Trace(Tracer& tracer) const {
    for (const RoomLayer& layer : list) {
        tracer.mark(layer.beginScript);
        tracer.mark(layer.endScript);
        tracer.mark(layer.effect);
    }
}

}  // namespace skl
