// What the built-ins of instances share: reading targets and points, and handing instances back.
#pragma once

#include "runtime/builtins/builtins.h"
#include "runtime/builtins/vector_arguments.h"
#include "runtime/world/instances/targets.h"

namespace skl {

// With self and other resolved. An instance that is passed as an object stands for its id.
inline int Arg_Target(const Args& args, int i, ZVObjectBase* self, ZVObjectBase* other) {
    if (const CInstance* instance = CInstance::From(args[i].object())) return instance->i_id;
    return Instance_ResolveTarget(args.int32(i), self, other);
}

// Self when the flag is set, for the queries that can leave it out.
inline CInstance* Arg_NotMe(const Args& args, int i, ZVObjectBase* self) {
    return args.boolean(i) ? CInstance::From(self) : nullptr;
}

inline RectF Arg_Rectangle(const Args& args, int first) {
    return {args.float32(first), args.float32(first + 1), args.float32(first + 2), args.float32(first + 3)};
}

// A reference, or noone.
inline RValue Instance_ValueOf(const CInstance* instance) {
    return instance ? instance->Reference() : RValue(int{kNoone});
}

}  // namespace skl

// A built-in that works on self, which its body knows as `instance`. Raises when self is no instance.
#define SKL_INSTANCE_BUILTIN(name, argument_count)                           \
    static void I_##name(::skl::CInstance& instance, SKL_NATIVE_PARAMETERS); \
    SKL_BUILTIN(name, argument_count) {                                      \
        if (::skl::CInstance* instance = ::skl::Instance_RequireSelf(self))  \
            I_##name(*instance, result, self, other, args);                  \
    }                                                                        \
    static void I_##name(::skl::CInstance& instance, SKL_NATIVE_PARAMETERS)
