#include "runtime/sequences/playback/track_instances.h"

#include "runtime/world/instances/commands.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr int kHighestObjectIndex = 9999;  // a larger replacement is the id of an instance

void release(const TrackInstance& entry) {
    CInstance* instance = Instance_FindById(entry.instance_id);
    if (!instance) return;
    instance->ClearFlag(InstanceFlag::kHeldBySequence);
    instance->m_pOwner = nullptr;
    if (entry.created) instance->Destroy();
}

// Scripts run in between, and may have destroyed the owner or filled the place.
void store(CSequenceInstance& owner, const NodePath& path, const TrackInstance& entry) {
    release(owner.Exists() ? std::exchange(owner.trackInstances[path], entry) : entry);
}

void create_if_missing(CSequenceInstance& owner, const NodePath& path, int object, int layer_id) {
    if (const auto found = owner.trackInstances.find(path); found != owner.trackInstances.end()) {
        if (found->second.instance_id != -1) return;
        object = found->second.object;
    }
    if (!owner.Exists() || !Object_Exists(object)) return;
    const CInstance* instance = layer_id == -1
                                    ? Command_InstanceCreateDepth(object, 0, 0, 0, &owner)
                                    : Command_InstanceCreateLayerId(object, 0, 0, layer_id, &owner);
    if (instance) store(owner, path, {.instance_id = instance->i_id});
}

}  // namespace

CInstance* SequenceInstance_FindTrackInstance(const CSequenceInstance& owner, const NodePath& path) {
    const auto found = owner.trackInstances.find(path);
    return found == owner.trackInstances.end() ? nullptr : Instance_FindById(found->second.instance_id);
}

void SequenceInstance_CreateTrackInstances(CSequenceInstance& owner, const CSequence& sequence,
                                           int layer_id) {
    for (const auto& [key, path] : Sequence_ListKeys<CInstanceTrackKey>(sequence))
        create_if_missing(owner, path, key->objectIndex, layer_id);
}

void SequenceInstance_OverrideObject(CSequenceInstance& owner, int object, int instance_or_object) {
    const CSequence* sequence = Sequence_Get(owner.sequence);
    if (!sequence) return;
    const TrackInstance replacement = instance_or_object > kHighestObjectIndex
                                          ? TrackInstance{.instance_id = instance_or_object, .created = false}
                                          : TrackInstance{.object = instance_or_object};
    for (const auto& [key, path] : Sequence_ListKeys<CInstanceTrackKey>(*sequence)) {
        if (key->objectIndex == -1) continue;
        const bool replaced = object == kAll || object == key->objectIndex;
        if (replaced) store(owner, path, replacement);
        if (!replaced || owner.started) create_if_missing(owner, path, key->objectIndex, -1);
    }
}

void SequenceInstance_DetachInstances(CSequenceInstance& owner) {
    for (const auto& [path, entry] : owner.trackInstances) {
        if (CInstance* instance = Instance_FindById(entry.instance_id)) {
            instance->ClearFlag(InstanceFlag::kInSequence);
            instance->m_pOwner = nullptr;
        }
    }
}

void SequenceInstance_ReleaseTrackInstances(CSequenceInstance& owner) {
    for (const auto& [path, entry] : std::exchange(owner.trackInstances, {})) release(entry);
}

}  // namespace skl
