// Method values, and calling any kind of function.
#pragma once

#include <span>
#include <vector>

#include "runtime/base/hook.h"
#include "runtime/core/calls/args.h"
#include "runtime/core/calls/code.h"
#include "runtime/core/values/object.h"

namespace skl {

using Values = std::span<const RValue>;

// A function together with the self it runs on. It holds no other state, so a saved game can rebuild it.
class CScriptRef final : public ZVObjectBase {
public:
    CScriptRef(int id, NativeFunction native_handler, ZVObjectBase* self);

    static CScriptRef* From(const RValue& value) {
        ZVObjectBase* object = value.object();
        return object && object->IsFunction() ? static_cast<CScriptRef*>(object) : nullptr;
    }

    // The same function on another self, or on none.
    CScriptRef* Rebind(ZVObjectBase* self) const;
    // Of the script or built-in; empty for a native method.
    std::string GetName() const;
    // Null unless the function is a script.
    const CCode* GetScript() const;

    void Trace(Tracer& tracer) const override;

    const int function_id;        // -1 for a native method
    const NativeFunction native;  // only of a native method
    ZVObjectBase* bound_self;     // null: the caller's self
};

// Undefined when the id names no function.
RValue Method_Create(int function_id, ZVObjectBase* self);

// An unbound method of a native class; its handler gets the object it was called on as self.
CScriptRef* JS_NewNativeFunction(NativeFunction handler);

// The prototypes "[[Method]]" and "[[Object]]", each with its toString.
ZVObjectBase* Method_GetPrototype();
ZVObjectBase* Struct_GetPrototype();
void Struct_ToString(RValue& result, ZVObjectBase* self, ZVObjectBase* other, const Args& args);

// A method, or a number that names a function.
bool RValue_IsCallable(const RValue& value);

// A script, an extension function or a built-in; -1 when there is none.
int Code_Function_IdOfName(std::string_view name);

// Runs a game function: it stands on the call stack and owns the arrays it makes.
RValue Code_Execute(const CCode& code, ZVObjectBase* self, ZVObjectBase* other, Values arguments = {});

// These two are for game functions, and for built-ins that take a function. They free what was deleted
// meanwhile, so other code may only use them where it works on nothing that scripts can delete.
RValue VM_CallFunction(ZVObjectBase* self, ZVObjectBase* other, int function_id, Values arguments = {});

// Calls a method or a function id; raises for anything else.
RValue VM_InvokeMethodValue(ZVObjectBase* self, ZVObjectBase* other, const RValue& callee,
                            Values arguments = {});

// These call only a method, and tell whether the callee was one.
bool Method_TryCall(ZVObjectBase* self, ZVObjectBase* other, RValue& result, const RValue& callee,
                    Values arguments = {});
inline bool Method_TryCallOnSelf(ZVObjectBase* self, RValue& result, const RValue& callee,
                                 Values arguments = {}) {
    return Method_TryCall(self, self, result, callee, arguments);
}

// False when there is no such script.
bool Script_RunByIndex(int index, ZVObjectBase* self, ZVObjectBase* other, RValue& result,
                       Values arguments = {});

// `new constructor(arguments)`: a struct on which the constructor has run.
RValue Struct_Construct(const RValue& constructor, ZVObjectBase* other, Values arguments = {});

// The arguments of the running game function, which the variables argument0 and so on may also change.
std::span<RValue> Script_CurrentArguments();

// The functions of extensions, by index. Set by the shell.
struct ExtensionHooks {
    Hook<int(std::string_view name)> find = [](std::string_view) { return -1; };  // -1 for none
    Hook<bool(int index)> exists;
    Hook<RValue(int index, ZVObjectBase* self, ZVObjectBase* other, Values arguments)> call;
};
inline ExtensionHooks g_ExtensionHooks;

}  // namespace skl
