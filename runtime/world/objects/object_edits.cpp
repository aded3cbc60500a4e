// Changing the parent and the events of objects while the game runs.
#include "runtime/core/reports/error.h"
#include "runtime/world/objects/object_lists.h"

namespace skl {
namespace {

// The lists may be in the middle of a walk, so the instances change lists at the next flush.
void relist_instances_of(const CObjectDef& object) {
    for (CInstance* instance : World_ActiveInstances()) {
        if (instance->IsA(object.index)) {
            g_World.object_changes.add(*instance);
            instance->SetFlag(InstanceFlag::kObjectChangePending);
        }
        Object_InheritTracking(instance->m_pObject);
        instance->QueueCollisionUpdate();
    }
}

}  // namespace

void Object_SetParent(int index, int parent_index) {
    CObjectDef* object = Object_Get(index);
    if (!object) return;
    for (const CObjectDef* up = Object_Get(parent_index); up; up = Object_Get(up->parent_index)) {
        if (up == object) return Error_Raise("Setting object parent creates a cycle in the parent relation.");
    }
    object->parent_index = Object_Exists(parent_index) ? parent_index : -1;
    Object_LinkHierarchy();
    ObjectLists_Build();
    relist_instances_of(*object);
}

void Object_ClearEvent(int index, int type, int subtype) {
    CObjectDef* object = Object_Get(index);
    if (!object) return;
    object->own_events.erase(Event_Key(type, subtype));
    Object_LinkHierarchy();
    ObjectLists_Build();
}

}  // namespace skl
