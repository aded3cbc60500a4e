// How instances enter a room's two lists, move between them and leave them.
#include "runtime/core/collector/gc.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// With more dead than this, a new collision tree is cheaper than taking them out one by one.
constexpr int kMostRemovalsFromTree = 250;

// The action may unlink the instance that it is given.
template <typename Action>
void for_each_unlinking(const InstanceList& list, Action action) {
    for (CInstance* next = list.front(); next;)
        action(*std::exchange(next, next->m_roomLink.next_instance()));
}

CInstance& new_instance(float x, float y, int object) {
    return *GC_New<CInstance>(x, y, Room_NextInstanceId(), object, true);
}

// Null, after raising, while rollback forbids making it.
CInstance* new_permitted_instance(float x, float y, int object) {
    CInstance& instance = new_instance(x, y, object);
    if (!instance.HasFlag(InstanceFlag::kManaged) || g_World.rollback.managed_creation_guard <= 0)
        return &instance;
    instance.Unlink();
    Error_Raise(
        "Unable to create managed object during draw or destroy event and before the rollback start event. "
        "%s",
        g_World.rollback.guard_reason.c_str());
    return nullptr;
}

CInstance* settle_in(CRoom& room, CInstance& instance) {
    instance.CreatePhysicsBody(&room);
    room.AddInstance(instance);
    return &instance;
}

void carry_out_deferred_destroys(const InstanceList& active, int64_t before_frame) {
    for (CInstance* instance : active) {
        const bool due =
            instance->HasFlag(InstanceFlag::kDeferredDestroy) && instance->m_destroyFrame < before_frame;
        if (!due || instance->HasFlag(InstanceFlag::kDestroyed)) continue;
        if (instance->HasFlag(InstanceFlag::kDeferredDestroyEvent)) {
            instance->Destroy();
        } else {
            instance->DestroyWithoutEvent();
        }
        --g_World.deferred_destroy_count;
    }
}

}  // namespace

CInstance* CRoom::CreateInstance(float x, float y, int object) {
    return settle_in(*this, new_instance(x, y, object));
}

CInstance* CRoom::CreateInstanceAtDepth(float x, float y, int depth, int object) {
    CInstance* instance = new_permitted_instance(x, y, object);
    if (!instance) return nullptr;
    instance->i_depth = static_cast<float>(depth);
    return settle_in(*this, *instance);
}

CInstance* CRoom::CreateInstanceOnLayer(float x, float y, RoomLayer* layer, int object) {
    CInstance* instance = layer ? new_permitted_instance(x, y, object) : nullptr;
    if (!instance) return nullptr;
    Layer_AddInstanceToLayer(*this, *layer, *instance);
    return settle_in(*this, *instance);
}

void CRoom::AddInstance(CInstance& instance) {
    if (instance.m_roomLink.list() != &active) active.push_back(instance.m_roomLink);
    Instance_RegisterId(&instance);
    Layer_AddInstance(*this, instance);
    if (instance.m_pObject) Object_InheritTracking(instance.m_pObject);
    instance.AddToCollisionTree();
}

void CRoom::CreatePlacedInstance(const PlacedInstance& placed) {
    CInstance& instance = *GC_New<CInstance>(static_cast<float>(placed.x), static_cast<float>(placed.y),
                                             placed.id, placed.object, true);
    instance.m_pCreationCode = placed.creation_code;
    instance.m_pPreCreateCode = placed.pre_create_code;
    instance.i_imageblend = placed.blend;
    instance.i_imagealpha = placed.alpha;
    instance.SetImageXScale(placed.xscale);
    instance.SetImageYScale(placed.yscale);
    instance.i_imagespeed = placed.image_speed;
    instance.i_imageindex = static_cast<float>(placed.image_index);
    instance.i_sequencePos = instance.i_lastSequencePos = instance.i_imageindex;
    instance.SetImageAngle(placed.angle);
    instance.i_layer = Layer_GetLayerIdOfInstance(*this, placed.id);
    settle_in(*this, instance);
    created_ids.push_back(placed.id);
}

void CRoom::RemoveInstance(CInstance& instance) {
    Layer_RemoveInstance(*this, instance);
    Instance_UnregisterId(&instance);
    instance.Unlink();
    instance.m_roomLink.unlink();
}

void CRoom::RemoveInstances(InstanceList& list, uint32_t flag) {
    for_each_unlinking(list, [&](CInstance& instance) {
        if (instance.HasFlag(flag)) RemoveInstance(instance);
    });
}

void CRoom::FreeActiveInstances() {
    while (!active.empty()) RemoveInstance(*active.front());
}

void CRoom::FreeInactiveInstances() {
    while (!inactive.empty()) RemoveInstance(*inactive.front());
}

void CRoom::FreeManagedInstances() {
    for (CInstance* instance : active) {
        if (instance->HasFlag(InstanceFlag::kManaged)) instance->ClearFlag(InstanceFlag::kPersistent);
    }
    RemoveInstances(active, InstanceFlag::kManaged);
}

void CRoom::ApplyActivationChanges() {
    InstanceVector moved;
    for_each_unlinking(inactive, [&](CInstance& instance) {
        if (instance.HasFlag(InstanceFlag::kDeactivated)) return;
        active.push_back(instance.m_roomLink);
        instance.ClearFlag(InstanceFlag::kInInactiveList);
        Object_AddInstance(instance.m_pObject, &instance);
        moved.push_back(&instance);
    });
    for_each_unlinking(active, [&](CInstance& instance) {
        if (!instance.HasFlag(InstanceFlag::kDeactivated)) return;
        inactive.push_back(instance.m_roomLink);
        instance.SetFlag(InstanceFlag::kInInactiveList);
        Object_RemoveInstance(&instance);
        moved.push_back(&instance);
    });
    Layer_RelinkInstances(*this, moved);
}

void CRoom::RemoveDeadInstances(bool next_frame) {
    if (g_World.deferred_destroy_count > 0) {
        const RollbackState& rollback = g_World.rollback;
        carry_out_deferred_destroys(active, next_frame ? rollback.frame + 1 : rollback.confirmed_frame);
    }
    const int dead = std::exchange(g_World.dead_count, 0);
    if (dead <= 0) return;
    if (dead > kMostRemovalsFromTree) Instance_ResetCollisionTree();
    const int active_before = active.size();
    RemoveInstances(active, InstanceFlag::kDestroyed);
    if (active_before - active.size() < dead) RemoveInstances(inactive, InstanceFlag::kDestroyed);
    if (dead > kMostRemovalsFromTree) Instance_RebuildCollisionTree(false);
}

}  // namespace skl
