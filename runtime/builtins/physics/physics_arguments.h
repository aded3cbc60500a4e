// What the physics built-ins share: finding the world and self's body, and reading pixels as metres.
#pragma once

#include "runtime/builtins/world/instance_arguments.h"
#include "runtime/physics/body.h"
#include "runtime/physics/world.h"

namespace skl {

// Raises when there is none. Some built-ins put their name before the message.
inline CPhysicsWorld* Physics_RequireWorld(const char* name = nullptr) {
    CPhysicsWorld* world = PhysicsWorld_Current();
    if (!world) {
        Error_Raise("%s%sThe current room does not have a physics world representation", name ? name : "",
                    name ? "() " : "");
    }
    return world;
}

inline CPhysicsObject* Physics_ObjectOfSelf(ZVObjectBase* self) {
    const CInstance* instance = CInstance::From(self);
    return instance ? PhysicsObject_Of(*instance) : nullptr;
}

inline Point Arg_Metres(const Args& args, int first, const CPhysicsWorld& world) {
    return world.to_metres(Arg_Point(args, first));
}

}  // namespace skl
