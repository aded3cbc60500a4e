// Targets, the numbers with which scripts select instances: finding, counting and visiting what they select,
// and reaching its variables.
#pragma once

#include "runtime/world/world.h"

namespace skl {

// Any other target is an object's index, which takes in its descendants, or an instance's id.
enum Target : int { kSelf = -1, kOther = -2, kAll = -3, kNoone = -4, kGlobal = -5 };
inline constexpr int kFirstInstanceId = 100000;

// The id in place of kSelf and kOther, which the collision queries do not take; kNoone when that is no
// instance.
int Instance_ResolveTarget(int target, ZVObjectBase* self, ZVObjectBase* other);

// For a resolved target.
inline bool Instance_Matches(const CInstance& instance, int target) {
    if (target >= kFirstInstanceId) return instance.i_id == target;
    return target == kAll || instance.IsA(target);
}

// The room's active list for kAll, an object's with-children list for its index, else null.
const InstanceList* Instance_ListOf(int target);

// Walks what a resolved target selects, alive or not. For an object that takes in the instances changed into
// it or activated since the last flush. Instances made during the walk are reached.
class InstanceIterator {
public:
    explicit InstanceIterator(int target, bool include_deactivated = false);
    // Null at the end.
    CInstance* Next();
    CInstance* NextAlive();

private:
    enum class Stage { Single, List, Changed, Activated, Inactive, Done };

    CInstance* NextInList();
    CInstance* NextPending(const PendingList& list);

    int target_;
    bool include_deactivated_;
    Stage stage_ = Stage::Done;
    const InstanceList* list_ = nullptr;
    InstanceList::Iterator visited_;
    size_t pending_index_ = 0;
};

// These take a resolved target and see only alive instances.
CInstance* Instance_Find(int target, int position = 0);
int Instance_Count(int target);
bool Instance_Exists(int target);
CInstance* Command_InstanceNearest(float x, float y, int target);
CInstance* Command_InstanceFurthest(float x, float y, int target);

// The id at a position of the room's active list, or kNoone.
int Instance_IdAt(int position);

// `with`: for (ZVObjectBase* visited : WithIterator(target, self, other)). Visits what the target selected
// when the loop began, except the instances that are no longer alive when their turn comes. A struct, and
// kSelf, kOther and kGlobal, select that one object.
class WithIterator {
public:
    WithIterator(const RValue& target, ZVObjectBase* self, ZVObjectBase* other);
    WithIterator(int target, ZVObjectBase* self, ZVObjectBase* other);

    // Null at the end.
    ZVObjectBase* Next();

    struct Cursor {
        ZVObjectBase* operator*() const { return current; }
        void operator++() { current = loop->Next(); }
        bool operator==(std::nullptr_t) const { return current == nullptr; }

        WithIterator* loop;
        ZVObjectBase* current;
    };
    Cursor begin() { return {this, Next()}; }
    std::nullptr_t end() const { return nullptr; }

private:
    void Select(int target, ZVObjectBase* self, ZVObjectBase* other);

    ZVObjectBase* single_ = nullptr;
    InstanceVector instances_;
    size_t position_ = 0;
};

// The holder of `target.variable`: the struct, self, other, the global object, the instance with that id
// (also one destroyed in this step or deactivated), or an object's first alive instance. Null for none.
ZVObjectBase* Variable_FindHolder(int target, ZVObjectBase* self, ZVObjectBase* other);
ZVObjectBase* Variable_FindHolder(const RValue& target, ZVObjectBase* self, ZVObjectBase* other);

// Raises "Unable to find any instance for object index...".
void Variable_RaiseNoInstance(int target);

// Unset when the holder lacks the variable. Raise when there is no holder, except that ReadFromId gives
// undefined for kNoone.
RValue Variable_ReadFromId(int target, int slot, int index = kNoIndex);
RValue Variable_ReadFromTarget(const RValue& target, ZVObjectBase* self, ZVObjectBase* other, int slot,
                               int index = kNoIndex);

// An object's index and kAll write to every alive instance they select.
bool Variable_WriteToTarget(const RValue& target, ZVObjectBase* self, ZVObjectBase* other, int slot,
                            int index, const RValue& value);

}  // namespace skl
