// What the built-ins that act on the rig of their instance share. None raises for an instance without one.
#pragma once

#include "runtime/builtins/builtins.h"
#include "runtime/skeletons/skeleton_rig.h"
#include "runtime/world/instances/instance.h"

namespace skl {

inline std::shared_ptr<SkeletonRig> Self_Rig(ZVObjectBase* self) {
    return SkeletonRig::Of(CInstance::From(self));
}

}  // namespace skl

// The body sees `SkeletonRig& own`, and starts with `without_rig` as its result.
#define SKL_RIG_BUILTIN(name, argument_count, without_rig)                                           \
    static void RigBody_##name(::skl::SkeletonRig& own, SKL_NATIVE_PARAMETERS);                      \
    SKL_BUILTIN(name, argument_count) {                                                              \
        result = without_rig;                                                                        \
        if (const auto own = ::skl::Self_Rig(self)) RigBody_##name(*own, result, self, other, args); \
    }                                                                                                \
    static void RigBody_##name([[maybe_unused]] ::skl::SkeletonRig& own, SKL_NATIVE_PARAMETERS)
