// The world's state, its roots for the collector, and the changes that wait for the end of a stage.
#include "runtime/world/world.h"

#include "runtime/audio/audio.h"
#include "runtime/core/collector/gc.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/hooks.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/time/game_speed.h"

namespace skl {

World g_World;

namespace {

std::array<PendingList*, 3> pending_lists() {
    return {&g_World.activation_changes, &g_World.object_changes, &g_World.depth_changes};
}

const RootProvider g_roots{[](Tracer& tracer) {
    for (const auto& entry : g_World.instances_by_id) tracer.mark(entry.second);
    for (const PendingList* list : pending_lists()) tracer.mark_all(list->items());
}};

const InstanceList g_no_instances;

}  // namespace

void PendingList::add(CInstance& instance) {
    if (instance.m_pendingMarks & mark_) return;
    instance.m_pendingMarks |= mark_;
    items_.push_back(&instance);
}

void PendingList::remove(CInstance& instance) {
    if (!(instance.m_pendingMarks & mark_)) return;
    instance.m_pendingMarks &= ~mark_;
    std::erase(items_, &instance);
}

void PendingList::clear() {
    for (CInstance* instance : items_) instance->m_pendingMarks &= ~mark_;
    items_.clear();
}

void World_Reset() {
    g_World.room = nullptr;
    Instance_RebuildCollisionTree(true);
    for (PendingList* list : pending_lists()) list->clear();
    Instance_FreeAll();
    Object_FreeAll();
    g_World = {};
    g_GameSpeed = {};
}

const InstanceList& World_ActiveInstances() { return g_World.room ? g_World.room->active : g_no_instances; }
const InstanceList& World_InactiveInstances() {
    return g_World.room ? g_World.room->inactive : g_no_instances;
}

void Instance_RegisterId(CInstance* instance) { g_World.instances_by_id[instance->i_id] = instance; }

void Instance_UnregisterId(CInstance* instance) {
    if (Instance_FindById(instance->i_id) == instance) g_World.instances_by_id.erase(instance->i_id);
}

void Instance_FreeAll() {
    for (const auto& entry : g_World.instances_by_id) entry.second->Unlink();
    g_World.instances_by_id.clear();
}

void Run_ApplyActivationChanges() {
    if (g_World.room) g_World.room->ApplyActivationChanges();
    g_World.activation_changes.clear();
}

void Run_FlushPendingChanges() {
    if (!g_World.activation_changes.empty()) Run_ApplyActivationChanges();

    for (CInstance* instance : g_World.object_changes.items()) instance->ApplyPendingObjectChange();
    g_World.object_changes.clear();

    PendingList& depth_changes = g_World.depth_changes;
    for (size_t i = 0; i < depth_changes.size() && g_World.room; ++i)
        Layer_UpdateInstanceDepth(*g_World.room, *depth_changes[i]);
    depth_changes.clear();

    g_WorldHooks.particles.apply_depth_changes();
    Audio_PollOgg();
}

void Run_RemoveFromPendingLists(CInstance* instance) {
    for (PendingList* list : pending_lists()) list->remove(*instance);
}

void Run_ClearPendingLists() {
    g_World.object_changes.clear();
    g_World.depth_changes.clear();
}

}  // namespace skl
