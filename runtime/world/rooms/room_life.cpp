// A room as a whole: copying a template, and the end of a live room.
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/rooms/room.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/core/collector/gc.h"
#include "runtime/data/game_data.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/hooks.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// The last entry takes its place.
void remove_unordered(std::vector<int>& ids, int id) {
    const auto found = std::find(ids.begin(), ids.end(), id);
    if (found == ids.end()) return;
    *found = ids.back();
    ids.pop_back();
}

bool is_being_carried(int instance_id) {
    const std::vector<CarriedInstance>& carried = Room_Table().carried;
    return std::any_of(carried.begin(), carried.end(),
                       [&](const CarriedInstance& entry) { return entry.instance->i_id == instance_id; });
}

// Of the instances that are persistent, or else of those that are not.
void clean_up(const EventPass& pass, const InstanceList& list, bool persistent) {
    for (CInstance* instance : list) {
        if (pass.Predates(*instance) || instance->HasFlag(InstanceFlag::kPersistent) != persistent) continue;
        if (instance->HasFlag(InstanceFlag::kDestroyed | InstanceFlag::kDestroyPerformed)) continue;
        instance->SetFlag(InstanceFlag::kDestroyPerformed | InstanceFlag::kRoomClosed);
        PerformEventSafe(instance, instance, kEventCleanUp, 0);
    }
}

}  // namespace

void CRoom::CopyFrom(const CRoom& source, bool create_instances) {
    static_cast<RoomSettings&>(*this) = source;
    for (RoomView& view : views) {
        const CCamera* camera = Data_LayerMode() ? Camera_Clone(view.camera_id) : nullptr;
        view.camera_id = camera ? camera->id : -1;
    }
    if (source.physics_world) g_WorldHooks.physics.copy_world(*this, source);
    Layer_CopyFromRoom(*this, source);
    if (!create_instances) {
        placed_instances = source.placed_instances;
        return;
    }
    for (const PlacedInstance& placed : source.placed_instances) {
        if (placed.object >= 0 && !is_being_carried(placed.id)) CreatePlacedInstance(placed);
    }
}

int CRoom::AddInstanceData(float x, float y, int object) {
    placed_instances.push_back(
        {.x = to_int(x), .y = to_int(y), .object = object, .id = Room_NextInstanceId()});
    return placed_instances.back().id;
}

void CRoom::CleanUpPersistentInstances() { clean_up(EventPass(), active, true); }

void CRoom::Close() {
    const ScopedValue current(g_World.room, this);
    if (Data_LayerMode()) {
        const EventPass pass;
        clean_up(pass, active, false);
        clean_up(pass, inactive, false);
    }
    Instance_ResetCollisionTree();
    Clear();
}

void CRoom::Clear() {
    Layer_FreeAll(*this);
    FreeActiveInstances();
    FreeInactiveInstances();
    static_cast<RoomSettings&>(*this) = {};
    placed_instances.clear();
    created_ids.clear();
    sequence_elements.clear();
    effect_layers.clear();
    physics_world.reset();
}

void CRoom::ScrollBackgrounds() {
    for (RoomBackground& slot : backgrounds) {
        slot.x += slot.hspeed;
        slot.y += slot.vspeed;
    }
}

void CRoom::RemoveSequenceElement(int element_id) { remove_unordered(sequence_elements, element_id); }
void CRoom::RemoveEffectLayer(int layer_id) { remove_unordered(effect_layers, layer_id); }

void CRoom::AddEffectLayer(int layer_id) {
    if (std::count(effect_layers.begin(), effect_layers.end(), layer_id) == 0)
        effect_layers.push_back(layer_id);
}

void CRoom::Trace(Tracer& tracer) const {
    tracer.mark_all(active);
    tracer.mark_all(inactive);
    layers.Trace(tracer);
}

}  // namespace skl
