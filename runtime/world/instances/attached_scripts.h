// The scripts that a game attaches to its cameras and layers.
#pragma once

#include "runtime/core/values/value.h"

namespace skl {

class CInstance;

// Raises in the name of `function`, and gives false, for a value that is neither a number nor a method.
bool Script_CheckReference(const RValue& script, const char* function);
// An instance that belongs to no room, for camera and layer scripts to run on.
CInstance* Script_NewSelf();
// By its function id or its index.
void Script_RunOn(CInstance& self, int script);

}  // namespace skl
