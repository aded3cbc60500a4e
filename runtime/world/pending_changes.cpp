#include "runtime/world/pending_changes.h"

#include "runtime/audio/audio.h"
#include "runtime/world/hooks.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {

void Run_ApplyActivationChanges() {
    if (g_World.room) g_World.room->ApplyActivationChanges();
    g_World.activation_changes.clear();
}

void Run_FlushPendingChanges() {
    if (!g_World.activation_changes.empty()) Run_ApplyActivationChanges();

    for (CInstance* instance : g_World.object_changes.items()) instance->ApplyPendingObjectChange();
    g_World.object_changes.clear();

    PendingList& depth_changes = g_World.depth_changes;
    for (size_t i = 0; i < depth_changes.size() && g_World.room; ++i)
        Layer_UpdateInstanceDepth(*g_World.room, *depth_changes[i]);
    depth_changes.clear();

    g_WorldHooks.particles.apply_depth_changes();
    Audio_PollOgg();
}

}  // namespace skl
