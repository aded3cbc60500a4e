// The life of the input devices, and their step in each frame.
#pragma once

#include "runtime/base/hook.h"
#include "runtime/platform/window.h"

namespace skl {

// What input needs to know about how the game is shown. Set by the shell.
struct InputHooks {
    Hook<ScreenPoint(ScreenPoint)> window_to_gui = [](ScreenPoint point) { return point; };
    // The size of the GUI layer; -1 where the game set none.
    Hook<ScreenSize()> gui_size = [] { return ScreenSize{-1, -1}; };
};
inline InputHooks g_InputHooks;

// Without `system_pads` the machine's controllers are left alone.
void IO_Init(bool system_pads = false);
void IO_Shutdown();

// Samples all devices, or plays a recording back, and records.
void IO_StartFrame();

// Losing the focus asks for a pause, which the next tick makes known for one frame.
void PauseEvent_Request();
void PauseEvent_Tick();
bool PauseEvent_IsPaused();

}  // namespace skl
