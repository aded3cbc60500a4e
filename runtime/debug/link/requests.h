// Carrying out the debugger's requests.
#pragma once

#include "runtime/base/bytes.h"

namespace skl {

// Gives the whole reply, or no bytes for a command that has none. A request that is shorter than it claims
// gets a reply without a body. Raises no script error.
Bytes ProcessDebugPacket(ByteView packet);

}  // namespace skl
