// For each event, the objects that have it, so that a stage visits only the instances that need it.
#pragma once

#include <vector>

#include "runtime/world/objects/object_table.h"
#include "runtime/world/world.h"

namespace skl {

// At game start and after the objects' events changed.
void ObjectLists_Build();
void ObjectLists_Free();

// Object indices in increasing order. Empty for Collision and Clean Up events. An event may rebuild the
// lists, so walk by index.
const std::vector<int>& ObjectLists_Get(int type, int subtype);

// The pairs of objects with a Collision event between them, smaller index first, in increasing order. Empty
// unless the game has managed or physics objects, or its header asks for them.
const std::vector<std::pair<int, int>>& ObjectLists_CollisionPairs();

// Calls visit(CInstance&) for the instances that have the event and that the pass does not skip.
template <typename Visit>
void ForEachInstanceWithEvent(const EventPass& pass, int type, int subtype, Visit&& visit) {
    const std::vector<int>& objects = ObjectLists_Get(type, subtype);
    for (size_t i = 0; i < objects.size(); ++i) {
        const CObjectDef* object = Object_Get(objects[i]);
        if (!object) continue;
        for (CInstance* instance : object->instances) {
            if (pass.Includes(*instance)) visit(*instance);
        }
    }
}

}  // namespace skl
