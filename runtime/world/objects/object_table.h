// The table of objects, and the lists of each object's instances.
#pragma once

#include <memory>

#include "runtime/world/objects/object_def.h"

namespace skl {

struct Chunk;

struct ObjectTable {
    std::vector<std::unique_ptr<CObjectDef>> slots;
    // Kept, because instances and running stages may still point to them.
    std::vector<std::unique_ptr<CObjectDef>> deleted;
    int internal_index = -1;
    bool track_all = false;      // in the collision tree, for a query of all instances
    bool sprite_marker = false;  // a record had the top bit of its sprite set; the debug overlay shows it
};

// Object_FreeAll resets it.
inline ObjectTable g_Objects;

// Reads OBJT, links the hierarchy and appends the internal object. Throws ReadError.
void Object_LoadChunk(const Chunk& chunk);
void Object_Prepare();
void Object_FreeAll();

// Indices run from 0 to Object_Count() - 1; some may be empty.
int Object_Count();
CObjectDef* Object_Get(int index);
inline bool Object_Exists(int index) { return Object_Get(index) != nullptr; }
int Object_InternalIndex();
const char* Object_GetName(int index);   // "<undefined>" for none
int Object_Find(std::string_view name);  // -1 for none

inline bool Object_HasEvent(const CObjectDef* object, int type, int subtype) {
    return object && object->GetEvent(type, subtype);
}
inline bool Object_HasAncestor(const CObjectDef* object, int index) {
    return object && object->parent && object->parent->IsA(index);
}

// A new empty object; gives its index.
int Object_Add();
bool Object_Delete(int index);
// Raises for a parent that would make the object its own ancestor.
void Object_SetParent(int index, int parent_index);
void Object_ClearEvent(int index, int type, int subtype);

// Works out parents, children and every object's events again from parent_index and own_events.
void Object_LinkHierarchy();

// Appends the instance to the lists of the object and its ancestors, after taking it out of those it is in.
// A null object only takes it out.
void Object_AddInstance(CObjectDef* object, CInstance* instance);
void Object_RemoveInstance(CInstance* instance);
void Object_ClearAllInstanceLists();

// Tracks the object in the collision tree when one of its ancestors is.
void Object_InheritTracking(CObjectDef* object);

}  // namespace skl
