#pragma once

namespace skl {

// Back to the state of a fresh process: no objects, instances or collision tree. Performs no events. The
// rooms are freed before.
void World_Reset();

}  // namespace skl
