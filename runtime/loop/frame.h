// One frame: the wait, the game step, the present and the room change.
#pragma once

#include <cstdint>

#include "runtime/loop/wallpaper/occlusion.h"

namespace skl {

struct FrameState {
    // Settings.
    bool pacing_enabled = true;
    void (*step_override)() = nullptr;  // runs in place of the game step
    int scheduler_resolution = -1;
    int sleep_margin_before_resolution = 0;

    // Measurements. Times are in microseconds.
    int fps = 0;
    float fps_real = 0;
    uint64_t frame_count = 0;
    int frames_this_second = 0;
    int64_t frame_begin = 0;    // before the wait
    int64_t frame_start = 0;    // after it
    int64_t behind = 0;         // how late the frames are, which the next waits make up for
    int64_t last_shown = 0;     // the last present
    int64_t profiler_time = 0;  // what measuring the last frame cost
    int64_t second_start = 0;
    int64_t step_start = 0;

    ScreenSize window_size;  // as of the last step, to notice a resize
    WallpaperState wallpaper;
};

inline FrameState g_Frame;

void Run_ResetFrameState();

// In milliseconds; 0 or less unsets it, and it then reads -1. The system's timers are finer than any that can
// be asked for, so all that it does is to limit the sleep margin.
void Timing_SetSchedulerResolution(int milliseconds);
inline int Timing_GetSchedulerResolution() { return g_Frame.scheduler_resolution; }

// Starts the measurements from now; for Run_Start.
void Run_StartFrameTiming();

// One pass of the main loop. Gives the frame rate aimed at.
int Run_Frame();

// The game step, and its parts in their order, for a step override to call.
void DoAStep();
void Run_StepPrologue();
void Run_StepInput();
void Run_Update();
void Run_StepDraw();
void Run_StepCollectGarbage();

}  // namespace skl
