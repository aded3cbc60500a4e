// Creating, changing, destroying and deactivating instances, and asking for another room or the game's end.
// Targets are resolved ones (targets.h).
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

// Carried out at the end of the frame.
void Command_RoomGoto(int room);
void Command_RoomGotoNext();
void Command_RoomGotoPrevious();
void Command_GameRestart();
void Command_GameEnd();
// game_end: Command_GameEnd, once, and the line that reports g_World.exit_code.
void Game_End();

// These perform No More Lives and No More Health when the value drops to 0 or below.
void Run_SetLives(int lives);
void Run_SetHealth(double health);

}  // namespace skl
