// Script values on their way to the debugger. Objects and arrays travel as their addresses, by which the
// debugger may ask for their contents.
#pragma once

#include "runtime/base/bytes.h"
#include "runtime/core/values/object.h"

namespace skl {

void Debug_WriteValue(ByteWriter& reply, const RValue& value);
void Debug_WriteVariableName(ByteWriter& reply, int slot);

// Null unless that address was sent, and what was there is still alive.
ZVObjectBase* Debug_ResolveHandle(uint64_t address);

}  // namespace skl
