// Which objects' bodies collide: those with a collision event between them. A world has 32 categories, and a
// child with as many partners as its parent shares the parent's.
#pragma once

#include <cstdint>
#include <vector>

namespace skl {

struct CPhysicsWorld;

// All zeros collide with nothing.
struct CollisionFilter {
    bool operator==(const CollisionFilter&) const = default;

    uint32_t category = 0;
    uint32_t mask = 0;
};

struct CollisionCategories {
    struct Slot {
        int object;
        CollisionFilter filter;
    };

    CollisionFilter filter_of(int slot) const { return slot >= 0 ? slots[slot].filter : CollisionFilter{}; }

    std::vector<Slot> slots;
    bool changed = false;  // since the fixtures last took their filters
};

// The slot; -1 for an object without partners, and after raising when all slots are taken.
int PhysicsWorld_AssignCollisionCategory(CPhysicsWorld& world, int object);

}  // namespace skl
