// One frame: the wait, the game step, the present and the room change.
#pragma once

#include <cstdint>
#include <mutex>

namespace skl {

struct FrameState {
    // Settings.
    bool pacing_enabled = true;
    bool count_vsyncs = true;  // display_set_timing_method
    bool legacy_joysticks = true;
    bool wallpaper_mode = false;
    bool game_change_pending = false;   // the frame ends the game
    void (*step_override)() = nullptr;  // runs in place of the game step

    // Measurements. Times are in microseconds.
    int target_fps = 60;
    int fps = 0;
    float fps_real = 0;
    uint64_t frame_count = 0;
    int frames_this_second = 0;
    int64_t frame_begin = 0;  // before the wait
    int64_t frame_start = 0;  // after it
    int64_t second_start = 0;
    int64_t step_start = 0;
};

inline FrameState g_Frame;

// Held from the end of a frame's wait to the end of the frame.
inline std::recursive_mutex g_pBufferMutex;

// Resets g_Frame and whatever else the loop remembers.
void Run_ResetFrameState();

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
