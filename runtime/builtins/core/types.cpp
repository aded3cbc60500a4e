// The built-ins that tell what a value is, and that make, inspect and call methods.
#include <cmath>

#include "runtime/builtins/builtins.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/array_operations.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/objects/object_table.h"

namespace skl {
namespace {

// As the self of `method`: none, and no error for that.
constexpr int kStaticScope = -16;

template <Kind kKind>
void is_kind(SKL_NATIVE_PARAMETERS) {
    result = RValue::boolean(args[0].kind() == kKind);
}

// 0 for what is no number.
double number_or_zero(const Args& args) {
    const QuietErrors quiet;
    return args.real(0);
}

// Of the objects that are no plain struct and no instance.
const char* special_kind_name(const ZVObjectBase& object) {
    switch (object.kind()) {
        case ObjectKind::Property: return "accessor";
        case ObjectKind::Method: return "function";
        case ObjectKind::WeakRef: return "weakref";
        default: return nullptr;
    }
}

std::string_view constructor_name(const ZVObjectBase& object) {
    if (&object == &GlobalObject()) return "global";
    if (object.prototype == Struct_GetPrototype()) return "struct";
    const char* class_name = object.prototype ? object.prototype->class_name : object.class_name;
    if (!class_name) return typeid(object) == typeid(ZVObjectBase) ? "struct" : "<unknown>";
    std::string_view name = class_name;
    if (name.starts_with(kScriptPrefix)) name.remove_prefix(kScriptPrefix.size());
    return name.starts_with("___struct___") ? "struct" : name;
}

bool is_made_by(ZVObjectBase& object, const std::string& constructor) {
    if (const CInstance* instance = CInstance::From(&object))
        return Object_GetName(instance->i_objectindex) == constructor;
    if (object.kind() != ObjectKind::Struct)
        return special_kind_name(object) && special_kind_name(object) == constructor;
    for (const ZVObjectBase* link = object.prototype; link; link = link->prototype) {
        if (link->class_name && link->class_name == constructor) return true;
    }
    return false;
}

// A script without a self is always the same method, so that such methods compare equal.
RValue unbound_method(int function_id) {
    static constexpr char kCacheName[] = "[[MethodCache]]";
    if (function_id < kFirstScriptId) return Method_Create(function_id, nullptr);
    MemberMap& cache = Prototype_Shared(kCacheName, kCacheName, [](ZVObjectBase&) {})->members;
    if (const RValue* cached = cache.find(function_id)) return *cached;
    const RValue method = Method_Create(function_id, nullptr);
    if (!method.is_undefined()) cache.find_or_add(function_id) = method;
    return method;
}

}  // namespace

SKL_BUILTIN_GROUP(KindTests) {
    Code_Function_Register("is_real", is_kind<Kind::Real>, 1);
    Code_Function_Register("is_string", is_kind<Kind::String>, 1);
    Code_Function_Register("is_array", is_kind<Kind::Array>, 1);
    Code_Function_Register("is_ptr", is_kind<Kind::Pointer>, 1);
    Code_Function_Register("is_undefined", is_kind<Kind::Undefined>, 1);
    Code_Function_Register("is_int32", is_kind<Kind::Int32>, 1);
    Code_Function_Register("is_int64", is_kind<Kind::Int64>, 1);
    Code_Function_Register("is_bool", is_kind<Kind::Bool>, 1);
}

SKL_BUILTIN(is_numeric, 1) { result = RValue::boolean(args[0].is_number()); }
SKL_BUILTIN(is_struct, 1) { result = RValue::boolean(args[0].object() && !args[0].object()->IsInstance()); }
SKL_BUILTIN(is_method, 1) { result = RValue::boolean(CScriptRef::From(args[0])); }
SKL_BUILTIN(is_callable, 1) { result = RValue::boolean(RValue_IsCallable(args[0])); }
SKL_BUILTIN(is_nan, 1) { result = RValue::boolean(std::isnan(number_or_zero(args))); }
SKL_BUILTIN(is_infinity, 1) { result = RValue::boolean(std::isinf(number_or_zero(args))); }

SKL_BUILTIN(typeof, 1) {
    if (args[0].is_unset()) return Error_Raise("typeof : argument is unset");
    result = RValue_KindName(args[0]);
}

SKL_BUILTIN(instanceof, 1) {
    if (args.count() != 1) return Error_Raise("too many arguments to instanceof");
    const ZVObjectBase* object = args[0].object();
    if (!object) return;
    if (object->kind() == ObjectKind::Struct) {
        result = constructor_name(*object);
    } else if (const char* name = object->IsInstance() ? "instance" : special_kind_name(*object)) {
        result = name;
    }
}

SKL_BUILTIN(is_instanceof, 2) {
    const CScriptRef* constructor =
        CScriptRef::From(args[1].is_object() ? args[1] : Method_Create(args.int32(1), nullptr));
    result = RValue::boolean(constructor && args[0].object() &&
                             is_made_by(*args[0].object(), constructor->GetName()));
}

SKL_BUILTIN(method, 2) {
    ZVObjectBase* bound = args[0].object();
    if (!bound && !args[0].is_undefined()) {
        const int target = args.int32(0);
        bound = Variable_FindHolder(target, self, other);
        if (!bound && target != kStaticScope) return Error_Raise("Unable to find instance for id %d", target);
    }
    if (const CScriptRef* method = CScriptRef::From(args[1])) {
        result = method->GetScript() ? method->Rebind(bound) : args[1];
    } else if (!args[1].is_object()) {
        result = bound ? Method_Create(args.int32(1), bound) : unbound_method(args.int32(1));
    }
}

SKL_BUILTIN(method_get_index, 1) {
    if (const CScriptRef* method = CScriptRef::From(args[0])) result = method->function_id;
}

SKL_BUILTIN(method_get_self, 1) {
    const CScriptRef* method = CScriptRef::From(args[0]);
    if (!method) return;
    const CInstance* instance = CInstance::From(method->bound_self);
    result = instance ? RValue(instance->i_id) : RValue(method->bound_self);
}

SKL_BUILTIN(method_call, kAnyCount) {
    if (!args.has(1)) return;
    const ScriptArray* array = args[1].array();
    if (!array) return Error_Raise("method_call : argument 1 must be an array");
    result = VM_InvokeMethodValue(self, other, args[0],
                                  Array_Gather(*array, IndexRange::of(array->items, args, 2)));
}

// Inline code for an interpreter, which native games do not have.
SKL_BUILTIN(zvAsm, 1) { args.string(0); }

}  // namespace skl
