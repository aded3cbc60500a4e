// The built-ins that reach variables by name: of the globals, of a struct, or of the first instance that a
// target selects.
#include "runtime/builtins/builtins.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/clone.h"
#include "runtime/world/instances/targets.h"

namespace skl {
namespace {

constexpr int kNoSlot = -1;

RValue read_slot(ZVObjectBase* holder, int slot) {
    if (!holder || !Code_Variable_NameOf(slot)) return RValue::unset();
    return Variable_ReadSlot(*holder, slot);
}

void write_slot(ZVObjectBase* holder, int slot, const RValue& value) {
    if (holder && Code_Variable_NameOf(slot)) Variable_WriteSlot(*holder, slot, value);
}

RValue or_undefined(RValue value) { return value.is_unset() ? RValue::undefined() : std::move(value); }

int slot_for_write(const std::string& name) {
    if (!name.starts_with("@@")) return Code_Variable_MemberSlot(name);
    Error_Raise("illegal to use internal names (names that start with @@)");
    return kNoSlot;
}

bool is_builtin_variable(const std::string& name) { return BuiltinVar_FindByName(name) >= 0; }

// A copy, because whoever goes through them may run a script that adds or removes some.
std::vector<int> member_slots(const ZVObjectBase* holder) {
    std::vector<int> slots;
    if (!holder) return slots;
    for (const Member& member : holder->members) {
        if (!member.value.is_unset()) slots.push_back(member.slot);
    }
    return slots;
}

bool has_properties(const ZVObjectBase& prototype) {
    return std::any_of(prototype.members.begin(), prototype.members.end(),
                       [](const Member& member) { return member.value.kind() == Kind::Accessor; });
}

}  // namespace

SKL_BUILTIN(variable_global_exists, 1) {
    result = !read_slot(&GlobalObject(), Code_Variable_LookupSlot(args.string(0))).is_unset();
}

SKL_BUILTIN(variable_global_get, 1) {
    const std::string name = args.string(0);
    if (!is_builtin_variable(name))
        result = or_undefined(read_slot(&GlobalObject(), Code_Variable_LookupSlot(name)));
}

SKL_BUILTIN(variable_global_set, 2) {
    const std::string name = args.string(0);
    if (!is_builtin_variable(name)) write_slot(&GlobalObject(), Code_Variable_MemberSlot(name), args[1]);
}

SKL_BUILTIN(struct_exists, 2) {
    const int slot = Code_Variable_LookupSlot(args.string(1));
    bool exists = false;
    for (ZVObjectBase* holder : WithIterator(args[0], self, other))
        exists = exists || !read_slot(holder, slot).is_unset();
    result = exists;
}

SKL_BUILTIN(struct_get, 2) {
    result = or_undefined(
        read_slot(Variable_FindHolder(args[0], self, other), Code_Variable_LookupSlot(args.string(1))));
}

SKL_BUILTIN(struct_set, 3) {
    write_slot(Variable_FindHolder(args[0], self, other), slot_for_write(args.string(1)), args[2]);
}

SKL_BUILTIN(variable_struct_set_pre, 3) {
    F_struct_set(result, self, other, args);
    result = args[2];
}

SKL_BUILTIN(variable_struct_set_post, 3) {
    F_struct_get(result, self, other, args);
    F_struct_set(result, self, other, args);
}

SKL_BUILTIN(struct_remove, 2) {
    ZVObjectBase* holder = Variable_FindHolder(args[0], self, other);
    const int slot = Code_Variable_LookupSlot(args.string(1));
    if (holder && slot != kNoSlot && Variable_MayWrite(*holder, slot)) holder->members.remove(slot);
}

SKL_BUILTIN(struct_get_names, 1) {
    std::vector<RValue> names;
    for (const int slot : member_slots(Variable_FindHolder(args[0], self, other)))
        names.emplace_back(Code_Variable_NameOf(slot));
    result = RValue_MakeArray(std::move(names));
}

SKL_BUILTIN(struct_names_count, 1) {
    const ZVObjectBase* holder = Variable_FindHolder(args[0], self, other);
    result = holder ? std::ssize(member_slots(holder)) : -1;
}

SKL_BUILTIN_ALIAS(variable_struct_exists, struct_exists, 2);
SKL_BUILTIN_ALIAS(variable_struct_get, struct_get, 2);
SKL_BUILTIN_ALIAS(variable_struct_set, struct_set, 3);
SKL_BUILTIN_ALIAS(variable_struct_remove, struct_remove, 2);
SKL_BUILTIN_ALIAS(variable_struct_get_names, struct_get_names, 1);
SKL_BUILTIN_ALIAS(variable_struct_names_count, struct_names_count, 1);
SKL_BUILTIN_ALIAS(variable_instance_exists, struct_exists, 2);
SKL_BUILTIN_ALIAS(variable_instance_get, struct_get, 2);
SKL_BUILTIN_ALIAS(variable_instance_set, struct_set, 3);
SKL_BUILTIN_ALIAS(variable_instance_get_names, struct_get_names, 1);
SKL_BUILTIN_ALIAS(variable_instance_names_count, struct_names_count, 1);

SKL_BUILTIN(variable_get_hash, 1) { result = Code_Variable_MemberSlot(args.string(0)); }

SKL_BUILTIN(struct_get_from_hash, 2) {
    result = or_undefined(read_slot(Variable_FindHolder(args[0], self, other), args.int32(1)));
}

SKL_BUILTIN(struct_set_from_hash, 3) {
    write_slot(Variable_FindHolder(args[0], self, other), args.int32(1), args[2]);
}

SKL_BUILTIN(struct_foreach, 2) {
    ZVObjectBase* holder = args[0].object();
    if (!holder) return Error_Raise("struct_foreach :: argument 0 should be of type struct");
    const RValue callback = args.callable(1);
    for (const int slot : member_slots(holder)) {
        const RValue* value = holder->members.find(slot);
        if (!value) continue;
        const RValue arguments[] = {Code_Variable_NameOf(slot), *value};
        VM_InvokeMethodValue(self, other, callback, arguments);
    }
}

SKL_BUILTIN(variable_clone, kAnyCount) { result = Value_Clone(args[0], args.real_or(1, kDefaultCloneDepth)); }

SKL_BUILTIN(static_get, 1) {
    if (const CScriptRef* method = CScriptRef::From(args[0])) {
        result = VM_GetScriptStatics(method->function_id);
    } else if (const ZVObjectBase* object = args[0].object()) {
        if (!object->IsInstance()) result = object->prototype;
    } else {
        result = VM_GetScriptStatics(args.int32(0));
    }
}

// A chain that loops would hang every lookup, and the properties of a native class read fields that other
// objects do not have.
SKL_BUILTIN(static_set, 2) {
    ZVObjectBase* object = args.object(0);
    ZVObjectBase* statics = args.object(1);
    if (!object || !statics) return;
    for (const ZVObjectBase* link = statics; link; link = link->prototype) {
        if (link == object || has_properties(*link))
            return Error_Raise("static_set :: argument 1 cannot be the static struct of argument 0");
    }
    object->prototype = statics;
}

}  // namespace skl
