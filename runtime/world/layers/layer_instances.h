// Instances on layers. In a game with layers every instance of the running room lies on exactly one.
#pragma once

#include "runtime/world/instances/instance_list.h"
#include "runtime/world/layers/layer.h"

namespace skl {

class CRoom;

// On the layer whose id it records, else on a dynamic layer of its depth. Both do nothing for an instance
// that lies on a layer already, and give it the layer's depth.
void Layer_AddInstance(CRoom& room, CInstance& instance);
void Layer_AddInstanceToLayer(CRoom& room, RoomLayer& layer, CInstance& instance);

// A dynamic layer that is left empty is deleted.
void Layer_RemoveInstance(CRoom& room, CInstance& instance);

// From wherever it lies; nothing when that is the layer itself.
void Layer_MoveInstance(CRoom& room, RoomLayer& layer, CInstance& instance);
// The same, but to the front of the layer and to its depth even if it lies there already.
void Layer_MoveInstanceToFront(CRoom& room, RoomLayer& layer, CInstance& instance);

// In a room that is not running: the instance with this id is to start on the layer.
void Layer_ReserveInstance(CRoom& room, RoomLayer& layer, int instance_id);

// Moves the instance, or the dynamic layer that holds nothing else, to the depth that the instance was given.
void Layer_UpdateInstanceDepth(CRoom& room, CInstance& instance);

// After changes of activation: the deactivated go to the tails of their layers, the others to the heads.
// Those that move together keep their order.
void Layer_RelinkInstances(const CRoom& room, const InstanceVector& instances);

InstanceElement* Layer_FindInstanceElement(const CRoom& room, int instance_id);
int Layer_GetLayerIdOfInstance(const CRoom& room, int instance_id);  // -1 for none

// Moves the layer and gives the instances on it the new depth.
void Layer_ChangeDepth(CRoom& room, RoomLayer& layer, int depth);

// Whether an instance of the object or of one of its descendants lies on the layer.
bool Layer_HasObject(const RoomLayer& layer, int object_index);

void Layer_SetInstancesActive(RoomLayer& layer, bool active);

}  // namespace skl
