// The profiler: times the marks of core/reports/profile.h, for a debugger or for a file. Main thread only,
// except while it is suspended.
#pragma once

#include <string>

#include "runtime/base/bytes.h"

namespace skl {

// With a path it measures from now on, and writes a report there at that interval (never, for 0) and at the
// end. A bare file name lies in the save area. Without a path it waits to be enabled.
void Profiler_Init(const std::string& dump_path, int dump_seconds);
void Profiler_FinalDump();
void Profiler_Free();

void Profiler_BeginFrame();
// Gives the microseconds that measuring the frame has cost.
int64_t Profiler_EndFrame();

// Measuring stops at once, and starts with the next frame.
void Profiler_SetEnabled(bool enabled);
void Profiler_SetSuspended(bool suspended);

// The frames since the last such block, which are then forgotten.
void Profiler_WriteToDebugger(ByteWriter& reply);

}  // namespace skl
