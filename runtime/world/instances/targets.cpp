#include "runtime/world/instances/targets.h"

#include <limits>

#include "runtime/core/collector/gc.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/variables.h"
#include "runtime/world/objects/object_table.h"

namespace skl {
namespace {

// The alive instance whose squared distance, times `sign`, is the least and below `limit`.
CInstance* extreme_instance(Point from, int target, float sign, float limit) {
    const InstanceList* list = Instance_ListOf(target);
    if (!list) return nullptr;
    CInstance* best = nullptr;
    for (CInstance* instance : *list) {
        const float distance = sign * Point_SquaredDistance(from, {instance->i_x, instance->i_y});
        if (instance->IsAlive() && distance < limit) {
            limit = distance;
            best = instance;
        }
    }
    return best;
}

bool is_listed_under(const CInstance& instance, int object) {
    const InstanceList* list = Instance_ListOf(object);
    return std::any_of(instance.m_familyLinks.begin(), instance.m_familyLinks.end(),
                       [list](const InstanceLink& link) { return link.list() == list; });
}

// The next alive instance, without those that were changed into another object and still sit in this one's
// list.
const CInstance* next_counted(InstanceIterator& instances, int target) {
    while (const CInstance* instance = instances.NextAlive()) {
        if (!instance->HasFlag(InstanceFlag::kObjectChangePending) || Instance_Matches(*instance, target))
            return instance;
    }
    return nullptr;
}

bool names_one_holder(int target) {
    return target >= kFirstInstanceId || target == kSelf || target == kOther || target == kGlobal;
}

}  // namespace

int Instance_ResolveTarget(int target, ZVObjectBase* self, ZVObjectBase* other) {
    if (target != kSelf && target != kOther) return target;
    const CInstance* instance = CInstance::From(target == kSelf ? self : other);
    // The stand-in selves of layer and camera scripts have no id of their own.
    return instance && instance->i_id >= kFirstInstanceId ? instance->i_id : kNoone;
}

const InstanceList* Instance_ListOf(int target) {
    if (target == kAll) return &World_ActiveInstances();
    const CObjectDef* object = Object_Get(target);
    return object ? &object->instances_with_children : nullptr;
}

InstanceIterator::InstanceIterator(int target, bool include_deactivated)
    : target_(target), include_deactivated_(include_deactivated), list_(Instance_ListOf(target)) {
    if (list_)
        stage_ = Stage::List;
    else if (target >= kFirstInstanceId)
        stage_ = Stage::Single;
}

// Steps on from the instance last given, so that what was appended behind it is reached.
CInstance* InstanceIterator::NextInList() {
    visited_ = visited_ == list_->end() ? list_->begin() : std::next(visited_);
    return visited_ == list_->end() ? nullptr : *visited_;
}

// The next one that matches and that no other stage gives.
CInstance* InstanceIterator::NextPending(const PendingList& list) {
    while (pending_index_ < list.size()) {
        CInstance* instance = list[pending_index_++];
        const bool listed = is_listed_under(*instance, target_);
        const bool activated = instance->HasFlag(InstanceFlag::kInInactiveList);
        if (instance->IsA(target_) && !listed && activated == (stage_ == Stage::Activated)) return instance;
    }
    pending_index_ = 0;
    return nullptr;
}

CInstance* InstanceIterator::Next() {
    if (stage_ == Stage::Single) {
        stage_ = Stage::Done;
        return Instance_FindById(target_);
    }
    if (stage_ == Stage::List) {
        if (CInstance* instance = NextInList()) return instance;
        stage_ = target_ == kAll ? Stage::Done : Stage::Changed;
    }
    if (stage_ == Stage::Changed) {
        if (CInstance* instance = NextPending(g_World.object_changes)) return instance;
        stage_ = include_deactivated_ ? Stage::Inactive : Stage::Activated;
        list_ = &World_InactiveInstances();
    }
    if (stage_ == Stage::Activated) {
        if (CInstance* instance = NextPending(g_World.activation_changes)) return instance;
    }
    if (stage_ == Stage::Inactive) {
        while (CInstance* instance = NextInList()) {
            if (instance->IsA(target_)) return instance;
        }
    }
    stage_ = Stage::Done;
    return nullptr;
}

CInstance* InstanceIterator::NextAlive() {
    CInstance* instance = Next();
    while (instance && !instance->IsAlive()) instance = Next();
    return instance;
}

CInstance* Instance_Find(int target, int position) {
    if (position < 0) return nullptr;
    InstanceIterator instances(target);
    CInstance* instance = instances.NextAlive();
    for (; instance && position > 0; --position) instance = instances.NextAlive();
    return instance;
}

int Instance_Count(int target) {
    int count = 0;
    for (InstanceIterator instances(target); next_counted(instances, target);) ++count;
    return count;
}

bool Instance_Exists(int target) {
    InstanceIterator instances(target);
    return next_counted(instances, target) != nullptr;
}

CInstance* Command_InstanceNearest(float x, float y, int target) {
    return extreme_instance({x, y}, target, 1, std::numeric_limits<float>::max());
}

CInstance* Command_InstanceFurthest(float x, float y, int target) {
    return extreme_instance({x, y}, target, -1, 1);
}

int Instance_IdAt(int position) {
    const InstanceList& instances = World_ActiveInstances();
    if (position < 0 || position >= instances.size()) return kNoone;
    return (*std::next(instances.begin(), position))->i_id;
}

WithIterator::WithIterator(const RValue& target, ZVObjectBase* self, ZVObjectBase* other)
    : single_(target.object()) {
    if (!single_) Select(RValue_ToInt32(target), self, other);
}

WithIterator::WithIterator(int target, ZVObjectBase* self, ZVObjectBase* other) {
    Select(target, self, other);
}

void WithIterator::Select(int target, ZVObjectBase* self, ZVObjectBase* other) {
    if (names_one_holder(target)) {
        single_ = Variable_FindHolder(target, self, other);
    } else if (const InstanceList* list = Instance_ListOf(target)) {
        instances_.reserve(list->size());
        for (InstanceIterator walk(target); CInstance* instance = walk.NextAlive();)
            instances_.push_back(instance);
    }
}

ZVObjectBase* WithIterator::Next() {
    while (position_ < instances_.size()) {
        CInstance* instance = instances_[position_++];
        if (instance->IsAlive()) return instance;
    }
    const CInstance* instance = CInstance::From(single_);
    if (instance && !instance->IsAlive()) single_ = nullptr;
    return std::exchange(single_, nullptr);
}

ZVObjectBase* Variable_FindHolder(int target, ZVObjectBase* self, ZVObjectBase* other) {
    if (target >= kFirstInstanceId) return Instance_FindById(target);
    switch (target) {
        case kSelf: return self;
        case kOther: return other;
        case kGlobal: return &GlobalObject();
        default: return Instance_Find(target);
    }
}

ZVObjectBase* Variable_FindHolder(const RValue& target, ZVObjectBase* self, ZVObjectBase* other) {
    return target.is_object() ? target.object() : Variable_FindHolder(RValue_ToInt32(target), self, other);
}

void Variable_RaiseNoInstance(int target) {
    Error_Raise("Unable to find any instance for object index '%d' name '%s'", target,
                Object_GetName(target));
}

RValue Variable_ReadFromId(int target, int slot, int index) {
    return target == kNoone ? RValue::undefined()
                            : Variable_ReadFromTarget(target, nullptr, nullptr, slot, index);
}

RValue Variable_ReadFromTarget(const RValue& target, ZVObjectBase* self, ZVObjectBase* other, int slot,
                               int index) {
    if (ZVObjectBase* holder = Variable_FindHolder(target, self, other))
        return Variable_ReadSlot(*holder, slot, index);
    Variable_RaiseNoInstance(RValue_ToInt32(target));
    return RValue::undefined();
}

bool Variable_WriteToTarget(const RValue& target, ZVObjectBase* self, ZVObjectBase* other, int slot,
                            int index, const RValue& value) {
    ZVObjectBase* first = Variable_FindHolder(target, self, other);
    if (!first) {
        Variable_RaiseNoInstance(RValue_ToInt32(target));
        return false;
    }
    if (target.is_object() || names_one_holder(RValue_ToInt32(target)))
        return Variable_WriteSlot(*first, slot, index, value);

    // A copy, since the value may be a variable of one of the holders.
    const RValue written = value;
    bool all = true;
    for (ZVObjectBase* holder : WithIterator(target, self, other))
        all &= Variable_WriteSlot(*holder, slot, index, written);
    return all;
}

}  // namespace skl
