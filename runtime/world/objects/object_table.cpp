// The object table, inheritance, and the lists of each object's instances.
#include "runtime/world/objects/object_table.h"

#include "runtime/core/reports/console.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

template <typename Visit>
void for_each_object(Visit visit) {
    for (const auto& object : g_Objects.slots) {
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

}  // namespace

void Object_Prepare() { g_ReleaseConsole.Output("Preparing %d objects:\n", Object_Count()); }

int Object_Count() { return static_cast<int>(g_Objects.slots.size()); }

CObjectDef* Object_Get(int index) {
    const auto& slots = g_Objects.slots;
    return static_cast<size_t>(index) < slots.size() ? slots[index].get() : nullptr;
}

int Object_InternalIndex() { return g_Objects.internal_index; }

const char* Object_GetName(int index) {
    const CObjectDef* object = Object_Get(index);
    return object ? object->name.c_str() : "<undefined>";
}

int Object_Find(std::string_view name) {
    for (const auto& object : g_Objects.slots) {
        if (object && !name.empty() && object->name == name) return object->index;
    }
    return -1;
}

int Object_Add() {
    const int index = Object_Count();
    CObjectDef& object = *g_Objects.slots.emplace_back(std::make_unique<CObjectDef>(index));
    object.name = format("__ZVInternalObject__%d", index);
    if (g_Objects.track_all) object.MarkTracked();
    return index;
}

bool Object_Delete(int index) {
    if (!Object_Exists(index)) return false;
    g_Objects.deleted.push_back(std::move(g_Objects.slots[index]));
    return true;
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
