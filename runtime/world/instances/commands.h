// Creating, changing, destroying and deactivating instances. Targets are resolved ones (targets.h).
#pragma once

#include <string_view>

#include "runtime/world/instances/targets.h"

namespace skl {

// These perform Pre Create and Create, and between them copy the members of `variables` into the instance.
// `owner` is the sequence instance that asks. Null when nothing was made.
CInstance* Command_InstanceCreateDepth(int object, float x, float y, int depth, ZVObjectBase* owner = nullptr,
                                       ZVObjectBase* variables = nullptr);
CInstance* Command_InstanceCreateLayerId(int object, float x, float y, int layer_id,
                                         ZVObjectBase* owner = nullptr, ZVObjectBase* variables = nullptr);
CInstance* Command_InstanceCreateLayer(int object, float x, float y, std::string_view layer_name,
                                       ZVObjectBase* owner = nullptr, ZVObjectBase* variables = nullptr);
void Command_ApplyCreateStruct(CInstance& instance, ZVObjectBase* variables);

// Null without a room.
CInstance* Command_InstanceCopy(const CInstance& source, bool perform_events);
void Command_InstanceChange(CInstance& instance, int object, bool perform_events);
void Command_PositionChange(float x, float y, int object, bool perform_events);

// While a rollback game runs, managed instances are only marked unless `immediate` is set.
void Instance_Destroy(CInstance& instance, bool destroy_event = true, bool immediate = false);
void Instance_DestroyTargets(int target, bool destroy_event = true, bool immediate = false);
void Command_PositionDestroy(float x, float y);

// As they will be after the next flush, without the destroyed.
InstanceVector Instance_GetActiveList();
InstanceVector Instance_GetDeactivatedList();

// `spared` stays active; it may be null. A region selects what touches it, or with `inside` false what does
// not.
void Instance_DeactivateAll(CInstance* spared);
void Instance_DeactivateObject(int target);
void Instance_DeactivateRegion(const BoundingBox& region, bool inside, CInstance* spared);
void Instance_ActivateObject(int target);
void Instance_ActivateRegion(const BoundingBox& region, bool inside);

}  // namespace skl
