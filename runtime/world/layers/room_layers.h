// The layers of a room: the operations that make, find, move and free layers and their elements.
#pragma once

#include <optional>
#include <string_view>

#include "runtime/world/layers/layer.h"

namespace skl {

class CInstance;
class CRoom;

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

// These raise for a value that is neither a number nor a method.
void Layer_SetBeginScript(RoomLayer& layer, const RValue& script);
void Layer_SetEndScript(RoomLayer& layer, const RValue& script);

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

// The background or tilemap that the layer has from the room data: it bears the layer's name.
template <typename Element>
Element* Layer_FindOwnElement(const RoomLayer& layer) {
    LayerElement* named = layer.FindElement(layer.name);
    return named ? named->As<Element>() : nullptr;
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
void Layer_MoveElement(LayerElement& element, RoomLayer& target);

void Layer_ActivateElement(CRoom& room, LayerElement& element);
// Without `events` no script runs; a sequence then only lets go of its instances.
void Layer_DeactivateElement(CRoom& room, LayerElement& element, bool events = true);

void Layer_DeleteIfUnused(CRoom& room, const RoomLayer& layer);  // a dynamic layer without elements
void Layer_FreeElement(CRoom& room, LayerElement& element, bool destroy_instance);
void Layer_DestroyElementById(CRoom& room, int element_id, bool drop_empty_layer, bool destroy_instance);

// The layers of a room from its start to its end. Only the start runs scripts.
void Layer_CopyFromRoom(CRoom& room, const CRoom& source);
void Layer_RoomStart(CRoom& room);
void Layer_ActivateElements(CRoom& room);
void Layer_RoomEnd(CRoom& room);
void Layer_FreeAll(CRoom& room);

}  // namespace skl
