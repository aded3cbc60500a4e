// Resetting the core between two games in one process.
#pragma once

namespace skl {

// Drops the globals and the shared prototypes, collects, and restores the defaults. Other modules reset
// first, so that their roots are gone. Variable names and registered functions stay.
void Core_Reset();

}  // namespace skl
