// The object table, inheritance, and the lists of each object's instances.
#include "runtime/world/objects/object_def.h"

#include "runtime/core/reports/console.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/objects/object_lists.h"

namespace skl {
namespace {

template <typename Visit>
void for_each_object(Visit visit) {
    for (const auto& object : g_World.objects.slots) {
        if (object) visit(*object);
    }
}

void Object_InheritEvents(CObjectDef& object) {
    object.RemoveInheritedEvents();
    // Inserting keeps what is there, so the nearest ancestor wins.
    for (const CObjectDef* ancestor = object.parent; ancestor; ancestor = ancestor->parent)
        object.events.insert(ancestor->own_events.begin(), ancestor->own_events.end());
}

// A collision with an object is also one with its descendants, except those with an event of their own.
void Object_ExpandCollisionEvents(CObjectDef& object) {
    std::vector<std::pair<const CObjectDef*, const CEvent*>> pending;
    for (const auto& [key, event] : object.events) {
        const CObjectDef* partner =
            Event_TypeOf(key) == kEventCollision ? Object_Get(Event_SubtypeOf(key)) : nullptr;
        if (partner) pending.emplace_back(partner, event);
    }
    while (!pending.empty()) {
        const auto [partner, event] = pending.back();
        pending.pop_back();
        for (const CObjectDef* child : partner->children) {
            if (object.events.emplace(Event_Key(kEventCollision, child->index), event).second)
                pending.emplace_back(child, event);
        }
    }
}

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

const CEvent* CObjectDef::GetOwnEvent(int type, int subtype) const {
    const CEvent* event = GetEvent(type, subtype);
    return event && event->owner == index ? event : nullptr;
}

void CObjectDef::InsertEvent(uint64_t key, const CCode* code) {
    events[key] = own_events[key] = &g_World.objects.event_records.emplace_back(CEvent{code, index});
}

void CObjectDef::RemoveInheritedEvents() { events = own_events; }

void CObjectDef::MarkTracked() {
    if (HasFlag(ObjectFlag::kInCollisionTree)) return;
    flags |= ObjectFlag::kTracked;
    for (CObjectDef* child : children) child->MarkTracked();
}

void Object_Prepare() { g_ReleaseConsole.Output("Preparing %d objects:\n", Object_Count()); }

void Object_FreeAll() {
    ObjectLists_Free();
    g_World.objects = {};
}

int Object_Count() { return static_cast<int>(g_World.objects.slots.size()); }

CObjectDef* Object_Get(int index) {
    const auto& slots = g_World.objects.slots;
    return static_cast<size_t>(index) < slots.size() ? slots[index].get() : nullptr;
}

int Object_InternalIndex() { return g_World.objects.internal_index; }

const char* Object_GetName(int index) {
    const CObjectDef* object = Object_Get(index);
    return object ? object->name.c_str() : "<undefined>";
}

int Object_Find(std::string_view name) {
    for (const auto& object : g_World.objects.slots) {
        if (object && !name.empty() && object->name == name) return object->index;
    }
    return -1;
}

int Object_Add() {
    const int index = Object_Count();
    CObjectDef& object = *g_World.objects.slots.emplace_back(std::make_unique<CObjectDef>(index));
    object.name = format("__ZVInternalObject__%d", index);
    if (Instance_TracksAllObjects()) object.MarkTracked();
    return index;
}

bool Object_Delete(int index) {
    if (!Object_Exists(index)) return false;
    g_World.objects.deleted.push_back(std::move(g_World.objects.slots[index]));
    return true;
}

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

void Object_LinkHierarchy() {
    for_each_object([](CObjectDef& object) { object.children.clear(); });
    for_each_object([](CObjectDef& object) {
        object.parent = Object_Get(object.parent_index);
        if (object.parent) object.parent->children.push_back(&object);
    });
    for_each_object(Object_InheritEvents);
    for_each_object(Object_ExpandCollisionEvents);
}

void Object_AddInstance(CObjectDef* object, CInstance* instance) {
    Object_RemoveInstance(instance);
    if (!object) return;
    object->instances.push_back(instance->m_objectLink);

    size_t generations = 0;
    for (const CObjectDef* up = object; up; up = up->parent) ++generations;
    instance->m_familyLinks = std::vector<InstanceLink>(generations);
    InstanceLink* link = instance->m_familyLinks.data();
    for (CObjectDef* up = object; up; up = up->parent, ++link) {
        link->instance = instance;
        up->instances_with_children.push_back(*link);
    }
}

void Object_RemoveInstance(CInstance* instance) {
    instance->m_objectLink.unlink();
    instance->m_familyLinks.clear();
}

void Object_ClearAllInstanceLists() {
    for_each_object([](CObjectDef& object) {
        while (CInstance* instance = object.instances.front()) Object_RemoveInstance(instance);
    });
}

void Object_InheritTracking(CObjectDef* object) {
    if (!object || object->HasFlag(ObjectFlag::kInCollisionTree)) return;
    for (const CObjectDef* ancestor = object->parent; ancestor; ancestor = ancestor->parent) {
        if (ancestor->HasFlag(ObjectFlag::kInCollisionTree)) return object->MarkTracked();
    }
}

}  // namespace skl
