#include "runtime/physics/categories.h"

#include <algorithm>

#include "runtime/core/reports/error.h"
#include "runtime/physics/world.h"
#include "runtime/world/objects/object_lists.h"

namespace skl {
namespace {

using Slot = CollisionCategories::Slot;

constexpr size_t kMostCategories = 32;

std::vector<int> partners_of(int object) {
    std::vector<int> partners;
    for (const auto& [first, second] : ObjectLists_CollisionPairs()) {
        if (first == object || second == object) partners.push_back(first == object ? second : first);
    }
    return partners;
}

// The highest ancestor up to which all have this many partners.
int key_of(int object, size_t partner_count) {
    for (const CObjectDef* key = Object_Get(object); key && key->parent; key = key->parent) {
        if (partners_of(key->parent->index).size() != partner_count) break;
        object = key->parent->index;
    }
    return object;
}

void link(CollisionCategories& categories, CollisionFilter& a, CollisionFilter& b) {
    categories.changed |= !(a.mask & b.category);
    a.mask |= b.category;
    b.mask |= a.category;
}

}  // namespace

int PhysicsWorld_AssignCollisionCategory(CPhysicsWorld& world, int object) {
    const std::vector<int> partners = partners_of(object);
    if (partners.empty()) return -1;
    const int key = key_of(object, partners.size());

    std::vector<Slot>& slots = world.categories.slots;
    const size_t index = std::ranges::find(slots, key, &Slot::object) - slots.begin();
    if (index == kMostCategories) {
        Error_Raise(
            "Unable to assign a collision category for object %s.\n"
            "Consider using parenting to reduce collision overheads where possible.",
            Object_GetName(key));
        return -1;
    }
    if (index == slots.size()) slots.push_back({key, {.category = 1u << index}});
    for (Slot& slot : slots) {
        if (std::ranges::count(partners, slot.object) > 0)
            link(world.categories, slots[index].filter, slot.filter);
    }
    return static_cast<int>(index);
}

}  // namespace skl
