// Variables: the names behind slot ids, the table of built-in variables, and reading and writing by slot.
#pragma once

#include <string_view>

#include "runtime/base/hook.h"
#include "runtime/core/values/builtin_variable_names.h"
#include "runtime/core/values/object.h"

namespace skl {

// Slot ids: a built-in variable's row, or kFirstNamedSlot + the position in the list of all other names. A
// name has the same slot in every object, and keeps it for the life of the process.
inline constexpr int kFirstNamedSlot = 100000;

int Code_Variable_LookupSlot(std::string_view name);  // -1 when the name was never used
int Code_Variable_MemberSlot(std::string_view name);  // adds the name when it is new
const char* Code_Variable_NameOf(int slot);           // null for an unknown slot
int Code_Variable_NameCount();                        // without the built-in variables

// `index` is the array index of the access, or kNoIndex. Instance variables get an instance as self.
using VariableGetter = RValue (*)(ZVObjectBase* self, int index);
using VariableSetter = void (*)(ZVObjectBase* self, int index, const RValue& value);

struct BuiltinVariableEntry {
    VariableGetter getter = nullptr;  // null while no module provides the variable: it reads as undefined
    VariableSetter setter = nullptr;  // null: read-only
};

// Provides one of kBuiltinVariableNames. Throws for any other name and for one provided twice.
void BuiltinVar_Register(std::string_view name, VariableGetter getter, VariableSetter setter = nullptr);

int BuiltinVar_FindByName(std::string_view name);  // -1 for none
const BuiltinVariableEntry& BuiltinVar_Entry(int id);
RValue BuiltinVar_Read(ZVObjectBase* self, int id, int index = kNoIndex);  // unset for a bad id
bool BuiltinVar_Write(ZVObjectBase* self, int id, int index, const RValue& value);

// An instance's built-in variable, else the own or inherited member, through its getter if it is a property.
// Unset when there is none.
RValue Variable_ReadSlot(ZVObjectBase& object, int slot, int index = kNoIndex);

// False when the write was refused.
bool Variable_WriteSlot(ZVObjectBase& object, int slot, int index, RValue value);
inline bool Variable_WriteSlot(ZVObjectBase& object, int slot, RValue value) {
    return Variable_WriteSlot(object, slot, kNoIndex, std::move(value));
}

// While set, asked before every write to an instance's variable. It raises its own error when it refuses.
// Rollback uses it to keep managed instances read-only.
inline Hook<bool(ZVObjectBase& instance, int slot)> g_InstanceWriteGuard;

inline bool Variable_MayWrite(ZVObjectBase& object, int slot) {
    return !g_InstanceWriteGuard || !object.IsInstance() || g_InstanceWriteGuard(object, slot);
}

struct VariableRegistrar {
    explicit VariableRegistrar(void (*register_variables)()) { register_variables(); }
};

}  // namespace skl

// A body that calls BuiltinVar_Register. It runs before main, so it must do nothing else.
#define SKL_VARIABLES(group)                                                                       \
    static void group##_RegisterVariables();                                                       \
    static const ::skl::VariableRegistrar registered_variables_##group{group##_RegisterVariables}; \
    static void group##_RegisterVariables()
