// Carrying out what events have put off until the end of a stage.
#pragma once

namespace skl {

// The activations, object changes and depth changes.
void Run_FlushPendingChanges();
void Run_ApplyActivationChanges();

}  // namespace skl
