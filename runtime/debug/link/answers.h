// The bodies of the debugger's replies. Each function reads its arguments, and throws ReadError when they run
// out. Private to this folder.
#pragma once

#include "runtime/debug/link/protocol.h"

namespace skl {

using DebugAnswer = void(ByteReader& request, ByteWriter& reply);

// game_tables.cpp
DebugAnswer Debug_WriteGameData, Debug_WriteDebugInformation;

// status.cpp
DebugAnswer Debug_WriteFrameUpdate, Debug_WriteStatus;

// The others answer one entry of a request, except for Debug_SetElement.

// instance_data.cpp
DebugAnswer Debug_AnswerInstance;

// inspection.cpp
DebugAnswer Debug_AnswerStruct, Debug_AnswerArray, Debug_AnswerWatch, Debug_AnswerBuffer, Debug_AnswerPixels;

// structures.cpp
DebugAnswer Debug_AnswerStructure, Debug_SetElement;

}  // namespace skl
