#include "runtime/core/values/variables.h"

#include <array>
#include <deque>
#include <stdexcept>
#include <unordered_map>

#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"

namespace skl {
namespace {

struct NameTable {
    NameTable() {
        for (int id = 0; id < kBuiltinVariableCount; ++id) slots.emplace(kBuiltinVariableNames[id], id);
    }
    std::deque<std::string> names;  // a deque, because the map's keys point into it
    std::unordered_map<std::string_view, int> slots;
};

NameTable& name_table() {
    static NameTable table;
    return table;
}

constinit std::array<BuiltinVariableEntry, kBuiltinVariableCount> g_builtin_variables{};

bool is_builtin(int slot) { return slot >= 0 && slot < kBuiltinVariableCount; }

bool is_instance_builtin(const ZVObjectBase& object, int slot) {
    return slot < kInstanceVariableBoundary && object.IsInstance();
}

// A row casts the object to its class. To any other object the property is undefined and read-only.
const PropertyRow* property_in(const RValue* value, const ZVObjectBase& object) {
    static constexpr PropertyRow kForeign{"", [](ZVObjectBase&, int) { return RValue::undefined(); }};
    if (!value || value->kind() != Kind::Accessor) return nullptr;
    const auto* property = static_cast<CProperty*>(value->collected());
    return object.IsOfClass(property->owner) ? &property->row : &kForeign;
}

bool write_property(const PropertyRow& property, ZVObjectBase& object, int index, const RValue& value) {
    if (!property.set) {
        Error_Raise("Unable to set property");
        return false;
    }
    property.set(object, value, index);
    return true;
}

}  // namespace

int Code_Variable_LookupSlot(std::string_view name) {
    const NameTable& table = name_table();
    const auto found = table.slots.find(name);
    return found == table.slots.end() ? -1 : found->second;
}

int Code_Variable_MemberSlot(std::string_view name) {
    if (const int slot = Code_Variable_LookupSlot(name); slot >= 0) return slot;
    NameTable& table = name_table();
    const int slot = kFirstNamedSlot + Code_Variable_NameCount();
    table.slots.emplace(table.names.emplace_back(name), slot);
    return slot;
}

const char* Code_Variable_NameOf(int slot) {
    if (is_builtin(slot)) return kBuiltinVariableNames[slot];
    if (slot < kFirstNamedSlot || slot - kFirstNamedSlot >= Code_Variable_NameCount()) return nullptr;
    return name_table().names[slot - kFirstNamedSlot].c_str();
}

int Code_Variable_NameCount() { return static_cast<int>(name_table().names.size()); }

void BuiltinVar_Register(std::string_view name, VariableGetter getter, VariableSetter setter) {
    const int id = BuiltinVar_FindByName(name);
    if (id < 0 || g_builtin_variables[id].getter) {
        throw std::logic_error("the built-in variable " + std::string(name) +
                               " is unknown or registered twice");
    }
    g_builtin_variables[id] = {getter, setter};
}

int BuiltinVar_FindByName(std::string_view name) {
    const int slot = Code_Variable_LookupSlot(name);
    return is_builtin(slot) ? slot : -1;
}

const BuiltinVariableEntry& BuiltinVar_Entry(int id) { return g_builtin_variables.at(id); }

RValue BuiltinVar_Read(ZVObjectBase* self, int id, int index) {
    if (!is_builtin(id)) return RValue::unset();
    const VariableGetter getter = g_builtin_variables[id].getter;
    return getter ? getter(self, index) : RValue::undefined();
}

bool BuiltinVar_Write(ZVObjectBase* self, int id, int index, const RValue& value) {
    if (!is_builtin(id)) return false;
    const VariableSetter setter = g_builtin_variables[id].setter;
    if (!setter) {
        Error_Raise("unable to set built in variable %s\n", kBuiltinVariableNames[id]);
        return false;
    }
    setter(self, index, value);
    return true;
}

RValue Variable_ReadSlot(ZVObjectBase& object, int slot, int index) {
    if (is_instance_builtin(object, slot)) return BuiltinVar_Read(&object, slot, index);
    const RValue* value = object.LookupVar(slot);
    if (!value) return RValue::unset();
    if (const PropertyRow* property = property_in(value, object)) {
        if (property->get) return property->get(object, index);
        Error_Raise("Unable to get property");
        return RValue::undefined();
    }
    return index == kNoIndex ? *value : RValue_ArrayElement(*value, index);
}

bool Variable_WriteSlot(ZVObjectBase& object, int slot, int index, RValue value) {
    if (!Variable_MayWrite(object, slot)) return false;
    if (is_instance_builtin(object, slot)) return BuiltinVar_Write(&object, slot, index, value);

    RValue* own = object.members.find(slot);
    const RValue* existing = own || !object.prototype ? own : object.prototype->members.find(slot);
    if (const PropertyRow* property = property_in(existing, object))
        return write_property(*property, object, index, value);
    if (!own && !object.extensible) return false;
    return RValue_WriteIndexed(own ? *own : object.members.find_or_add(slot), std::move(value), index);
}

}  // namespace skl
