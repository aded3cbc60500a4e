// The players of a rollback game, and the instance that each has in the room.
#pragma once

#include "runtime/core/values/object.h"

namespace skl {

void Rollback_AddPlayerInfo(int player, bool guest);

// A struct with the player's name, avatar and type. Null after an error.
ZVObjectBase* Rollback_GetInfo(int player);

// An instance of the player object for each.
void Rollback_CreatePlayers();

}  // namespace skl
