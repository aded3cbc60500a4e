// The physics world of the current room.
#include "runtime/base/numeric.h"
#include "runtime/builtins/physics/physics_arguments.h"
#include "runtime/physics/debug_draw.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

CRoom* require_room() {
    if (!g_World.room) Error_Raise("No room is available to create a physics world for");
    return g_World.room;
}

CPhysicsWorld* require_room_and_world() { return require_room() ? Physics_RequireWorld() : nullptr; }

}  // namespace

// A world that exists keeps its contents, whose sizes in metres stay.
SKL_BUILTIN(physics_world_create, 1) {
    CRoom* room = require_room();
    if (!room) return;
    const float scale = args.float32(0);
    const int rate = to_int(Run_GetRoomSpeed());
    if (!room->physics_world) {
        room->physics_world = PhysicsWorld_Create(scale, rate);
        // Persistent instances may have brought their bodies along.
        for (const InstanceList* list : {&room->active, &room->inactive}) {
            for (CInstance* instance : *list) instance->RestorePhysicsBody(*room);
        }
    } else if (PhysicsWorld_SetScale(*room->physics_world, scale)) {
        PhysicsWorld_SetUpdateSpeed(*room->physics_world, rate);
    }
}

SKL_BUILTIN(physics_world_gravity, 2) {
    if (CPhysicsWorld* world = require_room_and_world()) PhysicsWorld_SetGravity(*world, Arg_Point(args, 0));
}

SKL_BUILTIN(physics_world_update_speed, 1) {
    if (CPhysicsWorld* world = require_room_and_world()) PhysicsWorld_SetUpdateSpeed(*world, args.int32(0));
}

SKL_BUILTIN(physics_world_update_iterations, 1) {
    if (CPhysicsWorld* world = require_room_and_world()) PhysicsWorld_SetIterations(*world, args.int32(0));
}

SKL_BUILTIN(physics_pause_enable, 1) {
    if (CPhysicsWorld* world = Physics_RequireWorld("physics_pause_enable")) world->paused = args.boolean(0);
}

SKL_BUILTIN(physics_world_draw_debug, 1) {
    if (CPhysicsWorld* world = Physics_RequireWorld()) PhysicsWorld_DrawDebug(*world, args.uint32(0));
}

SKL_BUILTIN(physics_draw_debug, 0) {
    if (!Physics_RequireWorld()) return;
    if (const CPhysicsObject* object = Physics_ObjectOfSelf(self)) PhysicsObject_DrawDebug(*object);
}

}  // namespace skl
