// Layers: a room's list of them, ordered by depth, and the operations that make, find, move and free layers
// and their elements. Layer and element ids are never reused, so they are safe to keep; pointers are not.
#pragma once

#include <map>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <variant>

#include "runtime/core/values/value.h"
#include "runtime/world/layers/layer_element.h"
#include "runtime/world/layers/walkable_list.h"

namespace skl {

class CRoom;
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

struct RoomLayer : LayerSettings {
    ~RoomLayer();

    // These raise for a value that is neither a number nor a method.
    void SetBeginScript(const RValue& script);
    void SetEndScript(const RValue& script);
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

// The layers of one room and the indices into them. Only the operations below change it.
struct RoomLayers {
    void Trace(Tracer& tracer) const;

    std::unordered_map<int, std::unique_ptr<RoomLayer>> by_id;
    LayerList list;  // ascending depth, so it is drawn from the tail
    std::map<int, RoomLayer*> first_at_depth;
    std::unordered_map<int, LayerElement*> element_by_id;
    std::unordered_map<int, InstanceElement*> element_by_instance;
    LayerElement* last_found = nullptr;
};

// What outlasts a room.
struct LayerState {
    int next_element_id = 0;
    int last_layer_id = 0;  // the highest that was issued or read
    int target_room = -1;
    bool depth_forced = false;
    float forced_depth = 0;
    uint32_t global_tile_mask = TileData::kDefaultMask;
    CInstance* script_instance = nullptr;  // the self of layer scripts
};
LayerState& Layer_State();

// The room that the layer built-ins act on: the template chosen as the target, else the current room.
CRoom* Layer_GetTargetRoom();
bool Room_IsRunning(const CRoom& room);

// Made on first use, and dropped when the room ends.
CInstance& Layer_ScriptInstance();

// Everything on a layer, and every tile, is then drawn at this depth.
void Layer_ForceDrawDepth(bool force, float depth);

RoomLayer* Layer_FindById(const CRoom& room, int id);
RoomLayer* Layer_FindByName(const CRoom& room, std::string_view name);  // ignores case

// A new layer lies behind those of equal depth. Without a name it gets one made from its id.
RoomLayer& Layer_Create(CRoom& room, int depth, std::optional<std::string_view> name = {});
RoomLayer& Layer_CreateDynamic(CRoom& room, int depth);
RoomLayer& Layer_FindOrCreateDynamic(CRoom& room, int depth);
// For a layer that has its id already; one that the room uses is replaced by a new id.
RoomLayer& Layer_Insert(CRoom& room, const LayerSettings& settings);
void Layer_SetHighestRoomDataId(int id);  // never lowers it

// Destroys the instances on the layer too.
void Layer_Delete(CRoom& room, int layer_id);
void Layer_DestroyInstances(CRoom& room, RoomLayer& layer);

// With `merge`, a dynamic layer that meets another at the new depth becomes part of it and is freed.
void Layer_SetDepth(CRoom& room, RoomLayer& layer, int depth, bool merge);

LayerElement* Layer_FindElementById(CRoom& room, int element_id);

// In the target room; null when there is none of that id and kind.
template <typename Element>
Element* Layer_FindElement(int element_id) {
    CRoom* room = Layer_GetTargetRoom();
    LayerElement* element = room ? Layer_FindElementById(*room, element_id) : nullptr;
    return element ? element->As<Element>() : nullptr;
}

// The background or tilemap that the room data gave the layer, which bears the layer's name.
template <typename Element>
Element* Layer_FindOwnElement(const RoomLayer& layer) {
    LayerElement* element = layer.FindElement(layer.name);
    return element ? element->As<Element>() : nullptr;
}

// Puts an element that has its id at the front of its section, or at the very end.
LayerElement& Layer_InsertElement(CRoom& room, RoomLayer& layer, std::unique_ptr<LayerElement> element,
                                  bool at_tail = false);
int Layer_IssueElementId(const CRoom& room);

// These give the element a new id and return it; -1 when no layer has that depth and none is to be made.
int Layer_AddElement(CRoom& room, RoomLayer& layer, std::unique_ptr<LayerElement> element, bool activate);
int Layer_AddElementAtDepth(CRoom& room, int depth, std::unique_ptr<LayerElement> element, bool activate,
                            bool dynamic_only);

// A new element on the layer, activated if the room is running.
template <typename Element>
Element& Layer_NewElement(CRoom& room, RoomLayer& layer) {
    static_assert(std::is_same_v<Element, BackgroundElement> || std::is_same_v<Element, SpriteElement> ||
                      std::is_same_v<Element, TilemapElement> || std::is_same_v<Element, TileElement>,
                  "the other kinds need their fields before they are inserted");
    auto element = std::make_unique<Element>();
    Element& added = *element;
    Layer_AddElement(room, layer, std::move(element), Room_IsRunning(room));
    return added;
}

// Keeps its id. A dynamic layer that is left empty stays.
void Layer_MoveElement(CRoom& room, LayerElement& element, RoomLayer& target);

void Layer_ActivateElement(CRoom& room, LayerElement& element);
void Layer_DeactivateElement(CRoom& room, LayerElement& element);

void Layer_DeleteIfUnused(CRoom& room, const RoomLayer& layer);  // a dynamic layer without elements
void Layer_FreeElement(CRoom& room, LayerElement& element, bool destroy_instance);
void Layer_DestroyElementById(CRoom& room, int element_id, bool drop_empty_layer, bool destroy_instance);

// The layers of a room from its start to its end.
void Layer_CopyFromRoom(CRoom& room, const CRoom& source);
void Layer_RoomStart(CRoom& room);
void Layer_RoomEnd(CRoom& room);
void Layer_FreeAll(CRoom& room);

}  // namespace skl
