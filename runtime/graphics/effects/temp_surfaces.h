// The surfaces that filters borrow for one pass. They are shared, and freed once they lie unused.
#pragma once

namespace skl {

// Gives kNoSurface when none could be made.
int TempSurface_Acquire(int width, int height);
void TempSurface_Release(int surface);

// Once a frame.
void TempSurface_Purge();
void TempSurface_FreeAll();

}  // namespace skl
