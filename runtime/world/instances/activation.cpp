// Deactivating and activating instances by target and by region.
#include "runtime/world/instances/commands.h"

namespace skl {
namespace {

// Between flushes an instance may still sit in the list of the state that it has just left.
InstanceVector instances_in_state(bool deactivated) {
    InstanceVector found;
    const auto collect = [&](const InstanceList& list) {
        for (CInstance* instance : list) {
            if (!instance->HasFlag(InstanceFlag::kGone) &&
                instance->HasFlag(InstanceFlag::kDeactivated) == deactivated)
                found.push_back(instance);
        }
    };
    const bool pending = !g_World.activation_changes.empty();
    if (!deactivated || pending) collect(World_ActiveInstances());
    if (deactivated || pending) collect(World_InactiveInstances());
    return found;
}

void reactivate(CInstance* instance) {
    if (instance && !instance->HasFlag(InstanceFlag::kGone) && instance->HasFlag(InstanceFlag::kDeactivated))
        instance->Activate();
}

}  // namespace

InstanceVector Instance_GetActiveList() { return instances_in_state(false); }
InstanceVector Instance_GetDeactivatedList() { return instances_in_state(true); }

void Instance_DeactivateAll(CInstance* spared) {
    for (CInstance* instance : Instance_GetActiveList()) instance->Deactivate();
    reactivate(spared);
}

void Instance_DeactivateObject(int target) {
    for (InstanceIterator instances(target); CInstance* instance = instances.NextAlive();)
        instance->Deactivate();
}

void Instance_DeactivateRegion(const BoundingBox& region, bool inside, CInstance* spared) {
    for (CInstance* instance : Instance_GetActiveList()) {
        if (Rect_Meets(region, instance->Box()) == inside) instance->Deactivate();
    }
    reactivate(spared);
}

void Instance_ActivateObject(int target) {
    if (target >= kFirstInstanceId) return reactivate(Instance_FindById(target));
    for (CInstance* instance : Instance_GetDeactivatedList()) {
        if (Instance_Matches(*instance, target)) instance->Activate();
    }
}

void Instance_ActivateRegion(const BoundingBox& region, bool inside) {
    for (CInstance* instance : Instance_GetDeactivatedList()) {
        const bool touches = instance->HasShape() ? Rect_Meets(region, instance->Box())
                                                  : Point_InRectangle({instance->i_x, instance->i_y}, region);
        if (touches == inside) instance->Activate();
    }
}

}  // namespace skl
