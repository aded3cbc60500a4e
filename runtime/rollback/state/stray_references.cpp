// The warning about references that a persistent instance has carried into a room without their instances.
#include <unordered_set>

#include "runtime/core/reports/console.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"
#include "runtime/rollback/state/instances.h"

namespace skl {
namespace {

struct NamedValue {
    const RValue* value;
    int slot;  // of the variable; an array's items go by that of the array
};

// Last first, so that they come off the stack in their order.
void push_members(std::vector<NamedValue>& stack, const ZVObjectBase& object) {
    for (size_t i = object.members.size(); i-- > 0;)
        stack.push_back({&object.members[i].value, object.members[i].slot});
}

void note_strays_of(const CInstance& instance, const std::unordered_set<int64_t>& saved_ids) {
    std::unordered_set<const ZVObjectBase*> visited;
    std::vector<NamedValue> stack;
    push_members(stack, instance);
    while (!stack.empty()) {
        const auto [value, slot] = stack.back();
        stack.pop_back();
        if (value->kind() == Kind::Ref && !saved_ids.contains(value->integer())) {
            g_DebugConsole.Output(
                "Warning! Object referenced in variable '%s' does not exist in the current room. Likely "
                "caused "
                "by creating the object in a different room. This reference will be replaced with "
                "'undefined' "
                "in Rollback state.\n",
                Code_Variable_NameOf(slot));
        }
        const ZVObjectBase* object = value->collected();
        if (!object || object->IsInstance() || !visited.insert(object).second) continue;
        if (const RefDynamicArrayOfRValue* array = value->array()) {
            for (size_t i = array->items.size(); i-- > 0;) stack.push_back({&array->items[i], slot});
        } else {
            push_members(stack, *object);
        }
    }
}

}  // namespace

void RollbackState_NoteStrayReferences() {
    const InstanceVector instances = RollbackState_ManagedInstances();
    std::unordered_set<int64_t> ids;
    for (const CInstance* instance : instances) ids.insert(instance->i_id);
    for (const CInstance* instance : instances) {
        if (instance->HasFlag(InstanceFlag::kPersistent)) note_strays_of(*instance, ids);
    }
}

}  // namespace skl
