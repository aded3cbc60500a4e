// What the sockets write to the debug console.
#pragma once

#include "runtime/base/bytes.h"
#include "runtime/core/reports/console.h"

namespace skl {

// The text of the last failed socket call.
void Socket_PrintWSAError();

void Socket_HexDump(TConsole& console, ByteView bytes);

// With -networkdebug, the label and a dump.
void Socket_Trace(const char* label, ByteView bytes);

}  // namespace skl
