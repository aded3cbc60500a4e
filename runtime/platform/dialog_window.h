// A dialog in a small window of its own, which can take text, stay open while the game runs, and end with it.
// Only for other files of this folder.
#pragma once

#include "runtime/platform/dialogs.h"

union SDL_Event;

namespace skl {

// SDL's video must be running. `done` is called from the event pump, or at once when no window can be made.
void DialogWindow_Open(const DialogRequest& request, Dialogs::Callback done);
void DialogWindow_Close();

// Waits for the answer. A dialog that is open meanwhile stays open.
DialogAnswer DialogWindow_Ask(const DialogRequest& request);

// True when the event was meant for a dialog.
bool DialogWindow_OnEvent(const SDL_Event& event);

}  // namespace skl
