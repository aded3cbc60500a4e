// Objects, the game's classes: what each of them is.
#pragma once

#include <forward_list>
#include <string>
#include <unordered_map>
#include <vector>

#include "runtime/base/vector.h"
#include "runtime/world/instances/instance_list.h"
#include "runtime/world/objects/event.h"

namespace skl {

struct ObjectFlag {
    enum : uint32_t {
        kSolid = 0x1,
        kVisible = 0x2,
        kPersistent = 0x4,
        kHasCollisionEvents = 0x8,  // on either side
        kTracked = 0x20,            // a query needed its instances in the collision tree
        kManaged = 0x80,            // by rollback

        kInCollisionTree = kHasCollisionEvents | kTracked,
    };
};

struct ObjectPhysics {
    enum Shape : int { kCircle = 0, kBox = 1, kPolygon = 2 };

    bool enabled = false;
    bool sensor = false;
    bool awake = false;
    bool kinematic = false;
    int shape = kCircle;
    int group = 0;
    float density = 0;
    float restitution = 0;
    float linear_damping = 0;
    float angular_damping = 0;
    float friction = 0;
    std::vector<Point> points;
};

class CObjectDef {
public:
    using EventMap = std::unordered_map<uint64_t, const CEvent*>;

    explicit CObjectDef(int object_index) : index(object_index) {}

    // Own or inherited; null when there is none.
    const CEvent* GetEvent(int type, int subtype) const {
        const auto found = events.find(Event_Key(type, subtype));
        return found == events.end() ? nullptr : found->second;
    }
    const CEvent* GetOwnEvent(int type, int subtype) const;

    // Defines an event. Descendants get it at the next Object_LinkHierarchy.
    void InsertEvent(uint64_t key, const CCode* code);
    void RemoveInheritedEvents();

    bool HasFlag(uint32_t any_of) const { return (flags & any_of) != 0; }

    // Whether this is the object or one of its descendants.
    bool IsA(int object_index) const {
        for (const CObjectDef* object = this; object; object = object->parent) {
            if (object->index == object_index) return true;
        }
        return false;
    }

    // Whether either of the two has a Collision event for the other.
    bool CollidesWith(const CObjectDef& other) const {
        return static_cast<size_t>(other.index) < collision_partners.size() &&
               collision_partners[other.index];
    }

    // From now on the instances of this object and of its descendants are kept in the collision tree.
    void MarkTracked();

    const int index;
    uint32_t flags = ObjectFlag::kVisible;
    bool has_animation_end = false;  // kept by ObjectLists_Build
    CObjectDef* parent = nullptr;
    InstanceList instances;                // of exactly this object
    InstanceList instances_with_children;  // and of all its descendants
    std::string name;
    int sprite = -1;
    int mask = -1;
    int depth = 0;
    int parent_index = -1;
    std::vector<CObjectDef*> children;
    // Removed events stay, because a running stage may still point to them.
    std::forward_list<CEvent> event_records;
    EventMap own_events;
    EventMap events;  // own, inherited, and collisions with the descendants of a partner
    std::vector<bool> collision_partners;
    ObjectPhysics physics;
};

}  // namespace skl
