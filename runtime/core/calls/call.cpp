#include "runtime/core/calls/call.h"

#include <array>

#include "runtime/core/calls/builtin.h"
#include "runtime/core/calls/call_stack.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/reports/profile.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/platform/stack.h"

namespace skl {
namespace {

std::span<RValue> g_current_arguments;

const BuiltinFunction* builtin_of(int id) {
    const std::span<const BuiltinFunction> table = BuiltinFunctionTable();
    return static_cast<size_t>(id) < table.size() ? &table[id] : nullptr;
}

const CCode* script_of(int id) {
    return id >= kFirstScriptId ? Script_ByIndex(id - kFirstScriptId) : nullptr;
}

bool is_extension_function(int id) {
    return id >= kFirstExtensionId && g_ExtensionHooks.exists(id - kFirstExtensionId);
}

bool names_function(int id) { return builtin_of(id) || script_of(id) || is_extension_function(id); }

bool could_be_function_id(const RValue& value) { return value.is_number() && value.kind() != Kind::Ref; }

template <typename Handler>
RValue call_native(const Handler& handler, ZVObjectBase* self, ZVObjectBase* other, const Args& args) {
    RValue result = RValue::undefined();
    handler(result, self, other, args);
    return result;
}

RValue run(const CCode& code, ZVObjectBase* self, ZVObjectBase* other, std::span<RValue> arguments) {
    const CallStackFrame frame(code.name.c_str(), code.begin);
    if (Stack_IsNearlyFull()) {
        Error_Raise("script recursion is too deep");
        return RValue::undefined();
    }
    const RunningFunction running;
    const ScopedValue owner(g_ArrayOwnerToken, reinterpret_cast<intptr_t>(self));
    const ScopedValue current(g_current_arguments, arguments);
    const ProfileScope profile(code);
    return call_native(code.entry, self, other, Args(arguments, code.name.c_str()));
}

RValue run_on_copies(const CCode& code, ZVObjectBase* self, ZVObjectBase* other, Values arguments) {
    if (arguments.empty()) return run(code, self, other, {});

    // The function may assign to its arguments, and may change the place they came from.
    std::array<RValue, 4> few;
    if (arguments.size() <= few.size()) {
        std::copy(arguments.begin(), arguments.end(), few.begin());
        return run(code, self, other, std::span(few).first(arguments.size()));
    }
    std::vector<RValue> many(arguments.begin(), arguments.end());
    return run(code, self, other, many);
}

void Method_ToString(SKL_NATIVE_PARAMETERS) {
    const CScriptRef* method = CScriptRef::From(self);
    const std::string name = method ? method->GetName() : "";
    result = name.empty() ? "function" : "function " + name;
}

}  // namespace

CScriptRef::CScriptRef(int id, NativeFunction native_handler, ZVObjectBase* self)
    : ZVObjectBase(ObjectKind::Method), function_id(id), native(native_handler), bound_self(self) {
    class_name = id >= kFirstScriptId ? "method" : "Function";
    prototype = Method_GetPrototype();
}

CScriptRef* CScriptRef::Rebind(ZVObjectBase* self) const {
    return GC_New<CScriptRef>(function_id, native, self);
}

const CCode* CScriptRef::GetScript() const { return script_of(function_id); }

std::string CScriptRef::GetName() const {
    if (const CCode* code = GetScript()) return code->name;
    const BuiltinFunction* builtin = builtin_of(function_id);
    return builtin ? builtin->name : "";
}

void CScriptRef::Trace(Tracer& tracer) const { tracer.mark(bound_self); }

RValue Method_Create(int function_id, ZVObjectBase* self) {
    return names_function(function_id) ? GC_New<CScriptRef>(function_id, nullptr, self) : RValue::undefined();
}

CScriptRef* JS_NewNativeFunction(NativeFunction handler) { return GC_New<CScriptRef>(-1, handler, nullptr); }

ZVObjectBase* Method_GetPrototype() {
    static constexpr char kName[] = "[[Method]]";
    return Prototype_Shared(kName, kName, [](ZVObjectBase& prototype) {
        prototype.SetMember("toString", JS_NewNativeFunction(Method_ToString));
    });
}

ZVObjectBase* Struct_GetPrototype() {
    static constexpr char kName[] = "[[Object]]";
    return Prototype_Shared(kName, kName, [](ZVObjectBase& prototype) {
        prototype.SetMember("toString", JS_NewNativeFunction(Struct_ToString));
    });
}

bool RValue_IsCallable(const RValue& value) {
    return CScriptRef::From(value) || (could_be_function_id(value) && names_function(RValue_ToInt32(value)));
}

int Code_Function_IdOfName(std::string_view name) {
    if (const int id = Script_IdOfName(name); id >= 0) return id;
    if (const int index = g_ExtensionHooks.find(name); index >= 0) return kFirstExtensionId + index;
    return Builtin_Find(name);
}

RValue Code_Execute(const CCode& code, ZVObjectBase* self, ZVObjectBase* other, Values arguments) {
    const RunningBuiltin caller;
    return run_on_copies(code, self, other, arguments);
}

RValue VM_CallFunction(ZVObjectBase* self, ZVObjectBase* other, int function_id, Values arguments) {
    if (const CCode* script = script_of(function_id)) return run_on_copies(*script, self, other, arguments);
    const ScopeExit afterwards(Deletable_FreeUnused);
    const RunningBuiltin running;
    if (const BuiltinFunction* builtin = builtin_of(function_id)) {
        const ProfileScope profile(ProfileKind::Builtin, function_id);
        return call_native(builtin->handler, self, other, Args(arguments, builtin->name.c_str()));
    }
    if (is_extension_function(function_id)) {
        return g_ExtensionHooks.call(function_id - kFirstExtensionId, self, other, arguments);
    }
    Error_Raise("attempting to call invalid function with script index %d", function_id);
    return RValue::undefined();
}

RValue VM_InvokeMethodValue(ZVObjectBase* self, ZVObjectBase* other, const RValue& callee, Values arguments) {
    RValue result = RValue::undefined();
    if (Method_TryCall(self, other, result, callee, arguments)) {
        Deletable_FreeUnused();
        return result;
    }
    if (could_be_function_id(callee)) return VM_CallFunction(self, other, RValue_ToInt32(callee), arguments);
    Error_Raise("argument is not a method, unable to call");
    return result;
}

bool Method_TryCall(ZVObjectBase* self, ZVObjectBase* other, RValue& result, const RValue& callee,
                    Values arguments) {
    const CScriptRef* method = CScriptRef::From(callee);
    if (!method) return false;
    if (method->bound_self) self = method->bound_self;
    const RunningBuiltin caller;
    result = method->native ? call_native(method->native, self, other, Args(arguments, "method"))
                            : VM_CallFunction(self, other, method->function_id, arguments);
    return true;
}

bool Script_RunByIndex(int index, ZVObjectBase* self, ZVObjectBase* other, RValue& result, Values arguments) {
    const CCode* script = Script_ByIndex(index);
    if (script) result = Code_Execute(*script, self, other, arguments);
    return script != nullptr;
}

RValue Struct_Construct(const RValue& constructor, ZVObjectBase* other, Values arguments) {
    const CScriptRef* method = CScriptRef::From(constructor);
    const int id = method ? method->function_id : RValue_ToInt32(constructor);
    ZVObjectBase* object = Struct_Create();
    object->prototype = VM_GetScriptStatics(id);
    const RunningBuiltin caller;
    VM_CallFunction(object, other, id, arguments);
    return object;
}

std::span<RValue> Script_CurrentArguments() { return g_current_arguments; }

}  // namespace skl
