// The brackets of a drawn frame, and its presentation in step with the display.
#pragma once

#include <cstdint>

#include "runtime/base/hook.h"

namespace skl {

struct VsyncState {
    bool enabled = true;          // the vertical-sync setting
    bool sleep_timing = false;    // scripts chose timing by sleep
    bool sleep_fallback = false;  // waiting for the vertical blank proved unusable
    float refresh_rate = 60;      // of the window's display
    int target_fps = 60;          // set by the frame loop
    int blanks_per_frame = 0;     // set by the frame loop; 0 while it paces the frames itself
    int64_t present_time_us = 0;  // of the last present, without its wait

    bool paced_by_sleep() const { return sleep_timing || sleep_fallback; }
};
VsyncState& Vsync_State();

inline void Graphics_SetVSync(bool enabled) { Vsync_State().enabled = enabled; }

// Both are false without a device. Without `present`, End_Frame only waits for the vertical blank.
bool Start_Frame();
bool End_Frame(bool present);

void Graphics_Present();

// True when it did not have to wait.
bool Graphics_WaitForVSync();

void Present_Reset();

// Set by the shell.
struct GraphicsHooks {
    Hook<void()> overlay_draw;
};
inline GraphicsHooks g_GraphicsHooks;

}  // namespace skl
