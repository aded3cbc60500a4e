// Layers, and a room's list of them, ordered by depth. Layer and element ids are never reused, so they are
// safe to keep; pointers are not.
#pragma once

#include <map>
#include <string_view>
#include <unordered_map>
#include <variant>

#include "runtime/core/values/value.h"
#include "runtime/world/layers/layer_element.h"
#include "runtime/world/layers/walkable_list.h"

namespace skl {

class Tracer;

struct LayerEffectParam {
    std::string name;
    std::variant<std::vector<float>, std::vector<std::string>> values;
};

// A layer's effect as the room data describes it.
struct LayerEffectInfo {
    std::string type;
    std::vector<LayerEffectParam> parameters;
    bool affectsSingleLayerOnly = true;
};

// What a copy of a layer takes over.
struct LayerSettings {
    int id = -1;
    int depth = 0;  // change it with Layer_SetDepth
    float x = 0, y = 0;
    float hspeed = 0, vspeed = 0;
    bool visible = true;
    int shader = -1;
    RValue beginScript = -1;
    RValue endScript = -1;
    RValue effect = RValue::undefined();
    bool effectRequested = true;  // takes effect at the next step
    bool effectEnabled = true;
    std::shared_ptr<const LayerEffectInfo> effectInfo;
    std::string name;
};

using ElementList = WalkableList<LayerElement>;

// One that was deactivated during this stage still has its place among the active ones.
bool Element_IsInInactiveList(const LayerElement& element);

struct RoomLayer : LayerSettings {
    ~RoomLayer();

    bool HasBeginScript() const;
    bool HasEndScript() const;

    // Only into and out of the list: to the front of the element's section, or to the very end.
    void Link(LayerElement& element, bool at_tail = false);
    void Unlink(LayerElement& element);

    // The first element of that name, ignoring case.
    LayerElement* FindElement(std::string_view element_name) const;

    bool dynamic = false;  // made on demand for a depth, and deleted with its last element
    bool deleting = false;
    // Owned. Active instances come first, then the other kinds, then deactivated instances.
    ElementList elements;
    int other_elements = 0;  // how many are no instances
    RoomLayer* next = nullptr;
    RoomLayer* prev = nullptr;
};

using LayerList = WalkableList<RoomLayer>;

// The layers of one room and the indices into them. Only the operations of room_layers.h change it.
struct RoomLayers {
    void Trace(Tracer& tracer) const;

    std::unordered_map<int, std::unique_ptr<RoomLayer>> by_id;
    LayerList list;  // ascending depth, so it is drawn from the tail
    std::map<int, RoomLayer*> first_at_depth;
    std::unordered_map<int, LayerElement*> element_by_id;
    std::unordered_map<int, InstanceElement*> element_by_instance;
    LayerElement* last_found = nullptr;
};

}  // namespace skl
