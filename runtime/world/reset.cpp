#include "runtime/world/reset.h"

#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/time/game_speed.h"
#include "runtime/world/world.h"

namespace skl {

void World_Reset() {
    g_World.room = nullptr;
    Instance_RebuildCollisionTree(true);
    g_World.activation_changes.clear();
    Run_ClearPendingLists();
    Instance_FreeAll();
    Object_FreeAll();
    g_World = {};
    g_GameSpeed = {};
}

}  // namespace skl
