// The world's state and its roots for the collector.
#include "runtime/world/world.h"

#include "runtime/core/collector/gc.h"
#include "runtime/world/rooms/room.h"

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

void Run_RemoveFromPendingLists(CInstance* instance) {
    for (PendingList* list : pending_lists()) list->remove(*instance);
}

void Run_ClearPendingLists() {
    g_World.object_changes.clear();
    g_World.depth_changes.clear();
}

}  // namespace skl
