#include "runtime/rollback/state/instances.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/core/collector/gc.h"
#include "runtime/rollback/session/sync.h"
#include "runtime/rollback/state/reader.h"
#include "runtime/rollback/state/writer.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/pending_changes.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

// A record has no layer, so that of each instance is kept here for as long as a saved frame may hold it.
class LayerMemory {
public:
    void remember(const InstanceVector& instances) {
        ++saves_;
        for (const CInstance* instance : instances) entries_[instance->i_id] = {instance->i_layer, saves_};
        if (saves_ % kSavesKept == 0)
            std::erase_if(entries_,
                          [&](const auto& entry) { return saves_ - entry.second.save > kSavesKept; });
    }

    int layer_of(int id) const {
        const auto found = entries_.find(id);
        return found == entries_.end() ? -1 : found->second.layer;
    }

private:
    static constexpr int kSavesKept = 2 * kSavedFrameCount;  // a frame that runs again is saved again

    struct Entry {
        int layer;
        int64_t save;
    };
    std::unordered_map<int, Entry> entries_;
    int64_t saves_ = 0;
} g_layers;

void cancel_deferred_destroy(CInstance& instance) {
    if (instance.HasFlag(InstanceFlag::kDeferredDestroy) && !instance.HasFlag(InstanceFlag::kDestroyed))
        --g_World.deferred_destroy_count;
    instance.ClearFlag(InstanceFlag::kDeferredDestroy);
}

void destroy_unsaved(const CRoom& room, std::span<const int32_t> saved) {
    std::vector<int32_t> sorted(saved.begin(), saved.end());
    std::ranges::sort(sorted);
    for (const InstanceList* list : {&room.active, &room.inactive}) {
        for (CInstance* instance : list->snapshot()) {
            if (!instance->HasFlag(InstanceFlag::kManaged)) continue;
            if (std::ranges::binary_search(sorted, instance->i_id)) continue;
            const bool dies_anyway = instance->HasFlag(InstanceFlag::kDeferredDestroy) &&
                                     instance->m_destroyFrame <= g_World.rollback.frame;
            if (dies_anyway) continue;
            cancel_deferred_destroy(*instance);
            instance->DestroyWithoutEvent();
        }
    }
}

// To the layer on which it was saved if that still has its depth, and otherwise to any that has.
void return_to_layer(CRoom& room, CInstance& instance) {
    const ScopedValue saved_depth(instance.i_depth, instance.i_depth);
    RoomLayer* layer = Layer_FindById(room, g_layers.layer_of(instance.i_id));
    if (layer && layer->depth == to_int(instance.i_depth)) {
        Layer_MoveInstance(room, *layer, instance);
    } else {
        Layer_AddInstance(room, instance);
        Layer_UpdateInstanceDepth(room, instance);
    }
}

// The record says whether it sleeps, and the list of the room may have to follow.
void settle(CInstance& instance) {
    instance.HasFlag(InstanceFlag::kDeactivated) ? instance.Deactivate() : instance.Activate();
    instance.QueueCollisionUpdate();
}

bool overwrite(RollbackStateReader& reader, CRoom& room, CInstance& instance) {
    const float depth = instance.i_depth;
    cancel_deferred_destroy(instance);
    if (!reader.ReadInstance(instance, /*create=*/false)) return false;
    if (instance.i_depth != depth || !instance.HasFlag(InstanceFlag::kOnLayer))
        return_to_layer(room, instance);
    settle(instance);
    return true;
}

bool recreate(RollbackStateReader& reader, CRoom& room, int id) {
    CInstance& instance = *GC_New<CInstance>(0.0f, 0.0f, id, Object_InternalIndex(), true);
    room.AddInstance(instance);
    if (!reader.ReadInstance(instance, /*create=*/true)) return false;
    return_to_layer(room, instance);
    instance.CreatePhysicsBody(&room);
    Object_InheritTracking(instance.m_pObject);
    settle(instance);
    return true;
}

// What has come back, or slept for a while, stands at the end of the lists. Their order is that of the
// events.
void restore_order(CRoom& room, std::span<const int32_t> saved) {
    Run_ApplyActivationChanges();
    const InstanceVector found = RollbackState_ManagedInstances();
    const auto moved = std::ranges::mismatch(saved, found, {}, {}, &CInstance::i_id).in1;
    for (const int id : std::span(moved, saved.end())) {
        CInstance* instance = Instance_FindById(id);
        if (!instance) continue;
        (instance->HasFlag(InstanceFlag::kInInactiveList) ? room.inactive : room.active)
            .push_back(instance->m_roomLink);
        if (instance->IsListed()) Object_AddInstance(instance->m_pObject, instance);
    }
}

}  // namespace

InstanceVector RollbackState_ManagedInstances() {
    InstanceVector instances;
    for (const InstanceList* list : {&World_ActiveInstances(), &World_InactiveInstances()}) {
        for (CInstance* instance : *list) {
            if (instance->HasFlag(InstanceFlag::kManaged) && !instance->HasFlag(InstanceFlag::kGone))
                instances.push_back(instance);
        }
    }
    return instances;
}

bool RollbackState_SaveInstances(ByteWriter& out, IdentityList& ids) {
    const InstanceVector instances = RollbackState_ManagedInstances();
    g_layers.remember(instances);
    ids = {static_cast<int32_t>(instances.size())};
    for (const CInstance* instance : instances) ids.push_back(instance->i_id);

    RollbackStateWriter writer(out, instances);
    out.u32(instances.size());
    return std::ranges::all_of(instances,
                               [&](CInstance* instance) { return writer.WriteInstance(*instance); });
}

bool RollbackState_LoadInstances(ByteReader& in, const IdentityList& ids) {
    if (!g_World.room) return false;
    CRoom& room = *g_World.room;
    if (ids.empty() || in.u32() != ids.size() - 1)
        throw ReadError("the state and its list of ids do not match");
    const std::span<const int32_t> saved = std::span(ids).subspan(1);
    destroy_unsaved(room, saved);

    RollbackStateReader reader(in, saved);
    for (const int id : saved) {
        CInstance* instance = Instance_FindById(id);
        if (!(instance ? overwrite(reader, room, *instance) : recreate(reader, room, id))) return false;
    }
    restore_order(room, saved);
    return reader.ResolvePending();
}

bool RollbackState_ReadDetached(ByteReader& in, InstanceVector& instances) {
    RollbackStateReader reader(in);
    for (uint32_t left = in.u32(); left > 0; --left) {
        instances.push_back(GC_New<CInstance>(0.0f, 0.0f, 0, Object_InternalIndex(), false));
        if (!reader.ReadInstance(*instances.back(), /*create=*/true)) return false;
    }
    return true;
}

void RollbackState_Reset() { g_layers = {}; }

}  // namespace skl
