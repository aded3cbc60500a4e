// Connections that the game has done with while bytes for the peer were still on their way. They are served
// for another minute at most, out of sight of scripts. Callers hold the socket mutex.
#pragma once

#include <memory>

#include "runtime/net/pending_bytes.h"

namespace skl {

void Departures_Add(std::unique_ptr<ByteStream> stream, PendingBytes unsent);

// Once a step.
void Departures_Process();

// At the end of the game, which it holds up for a second at most.
void Departures_Finish();

}  // namespace skl
