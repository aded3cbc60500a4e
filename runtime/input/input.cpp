#include "runtime/input/input.h"

#include <utility>

#include "runtime/data/launch_options.h"
#include "runtime/input/gamepad_devices.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/input/pointers.h"
#include "runtime/input/raw_stream.h"
#include "runtime/input/recorder.h"
#include "runtime/input/virtual_keys.h"

namespace skl {
namespace {

struct Pause {
    bool requested = false;
    bool this_frame = false;
} g_pause;

}  // namespace

void IO_Init(bool system_pads) {
    IO_Shutdown();
    Gamepad_Init(system_pads);
    RawStream_Open(g_Launch.record_file, g_Launch.playback_file);
}

void IO_Shutdown() {
    Gamepad_ShutdownAll();
    RawStream_Close();
    InputRecorder_Reset();
    VirtualKey_Reset();
    Pointer_Reset();
    IO_ResetKeyboardMouse();
    g_pause = {};
}

void IO_StartFrame() {
    IO_ClearFrameEdges();
    if (RawStream_PlayFrame(IO_Frame())) return;
    IO_PollKeyboardMouse();
    Gamepad_PollAll();
    VirtualKey_Update();
    InputRecorder_Step();
    RawStream_RecordFrame(IO_Frame());
}

void PauseEvent_Request() { g_pause.requested = true; }
void PauseEvent_Tick() { g_pause.this_frame = std::exchange(g_pause.requested, false); }
bool PauseEvent_IsPaused() { return g_pause.this_frame; }

}  // namespace skl
